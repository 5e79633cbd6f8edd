package xades;

import java.nio.channels.Channels;
import java.nio.channels.FileChannel;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.StandardCopyOption;
import java.nio.file.StandardOpenOption;
import java.security.MessageDigest;
import java.security.cert.X509Certificate;
import java.time.OffsetDateTime;
import java.time.format.DateTimeFormatter;
import java.util.Base64;
import java.util.Date;
import java.util.HashSet;
import java.util.List;
import java.util.UUID;
import javax.xml.XMLConstants;
import javax.xml.crypto.dom.DOMStructure;
import javax.xml.crypto.dsig.*;
import javax.xml.crypto.dsig.dom.DOMSignContext;
import javax.xml.crypto.dsig.keyinfo.KeyInfoFactory;
import javax.xml.crypto.dsig.spec.C14NMethodParameterSpec;
import javax.xml.crypto.dsig.spec.TransformParameterSpec;
import org.w3c.dom.Document;
import org.w3c.dom.Element;
import org.w3c.dom.ls.DOMImplementationLS;
import org.w3c.dom.ls.LSOutput;

/** Signs an invoice as xades_signing.cpp does. Arguments: the file, the output, a serial number. */
public final class EjemploXADESFirma {
    private static final String XADES = "http://uri.etsi.org/01903/v1.3.2#";
    private static final String PROPERTIES_ID = "Signature-SignedProperties";
    private static final String KEY_INFO_ID = "Certificate1";

    private static Report report;

    public static void main(String[] arguments) {
        report = Report.of(() -> {
            Document document = Invoice.read(arguments[0]);
            if (Invoice.part(document.getDocumentElement(), "ds:Signature") != null)
                throw new Report.Refusal(1, "El documento ya está firmado");
            sign(document, Certificates.find(arguments[2]));
            if (EjemploXADESValidacion.countSignatures(document.getDocumentElement(), new HashSet<>()) != 1)
                throw new Report.Refusal(1, "El documento ya está firmado");
            write(document, Invoice.path(arguments[1]));
        });
    }

    public static Object returnValue() {
        return report;
    }

    private static void sign(Document document, Certificates.Signer signer) throws Exception {
        Date now = new Date(), from = signer.certificate().getNotBefore(), to = signer.certificate().getNotAfter();
        if (now.before(from) || now.after(to))
            throw new Report.Refusal(1, String.format("El certificado solo es válido del %td/%<tm/%<tY al %td/%<tm/%<tY", from, to));
        XMLSignatureFactory make = XMLSignatureFactory.getInstance("DOM");
        DigestMethod sha1 = make.newDigestMethod(DigestMethod.SHA1, null);
        SignedInfo info = make.newSignedInfo(
            make.newCanonicalizationMethod(CanonicalizationMethod.INCLUSIVE, (C14NMethodParameterSpec) null),
            make.newSignatureMethod(SignatureMethod.RSA_SHA1, null),
            List.of(make.newReference("#" + PROPERTIES_ID, sha1, null, "http://uri.etsi.org/01903#SignedProperties", "SignedPropertiesID"),
                make.newReference("#" + KEY_INFO_ID, sha1),
                make.newReference("", sha1, List.of(make.newTransform(Transform.ENVELOPED, (TransformParameterSpec) null)), null, null)),
            "Signature-SignedInfo");
        KeyInfoFactory keys = make.getKeyInfoFactory();
        X509Certificate certificate = signer.certificate();
        var keyInfo = keys.newKeyInfo(
            List.of(keys.newX509Data(List.of(certificate)), keys.newKeyValue(certificate.getPublicKey())), KEY_INFO_ID);
        XMLObject object = make.newXMLObject(
            List.of(new DOMStructure(qualifyingProperties(document, certificate))), "Signature-Object", null, null);

        DOMSignContext context = new DOMSignContext(signer.key(), document.getDocumentElement());
        context.setDefaultNamespacePrefix("ds");
        make.newXMLSignature(info, keyInfo, List.of(object), "Signature", "SignatureValue").sign(context);
    }

    private static Element qualifyingProperties(Document document, X509Certificate certificate) throws Exception {
        Element all = document.createElementNS(XADES, "xades:QualifyingProperties");
        all.setAttributeNS(XMLConstants.XMLNS_ATTRIBUTE_NS_URI, "xmlns:xades", XADES);
        all.setAttributeNS(null, "Target", "#Signature");
        Element signed = add(all, "xades:SignedProperties");
        signed.setAttributeNS(null, "Id", PROPERTIES_ID);
        signed.setIdAttributeNS(null, "Id", true);
        Element properties = add(signed, "xades:SignedSignatureProperties");
        add(properties, "xades:SigningTime").setTextContent(OffsetDateTime.now().withNano(0).format(DateTimeFormatter.ISO_OFFSET_DATE_TIME));

        Element cert = add(properties, "xades:SigningCertificate/xades:Cert");
        addDigest(add(cert, "xades:CertDigest"),
            Base64.getEncoder().encodeToString(MessageDigest.getInstance("SHA-1").digest(certificate.getEncoded())));
        Element issuer = add(cert, "xades:IssuerSerial");
        add(issuer, "ds:X509IssuerName").setTextContent(certificate.getIssuerX500Principal().getName());
        add(issuer, "ds:X509SerialNumber").setTextContent(certificate.getSerialNumber().toString());

        Invoice.Policy policy = Invoice.policyOf(document);
        Element id = add(properties, "xades:SignaturePolicyIdentifier/xades:SignaturePolicyId");
        Element name = add(id, "xades:SigPolicyId");
        add(name, "xades:Identifier").setTextContent(policy.identifier());
        add(name, "xades:Description").setTextContent(Invoice.Policy.DESCRIPTION);
        addDigest(add(id, "xades:SigPolicyHash"), policy.digest());
        add(properties, "xades:SignerRole/xades:ClaimedRoles/xades:ClaimedRole").setTextContent("emisor");
        return all;
    }

    private static Element add(Element parent, String path) {
        for (String name : path.split("/"))
            parent = (Element) parent.appendChild(
                parent.getOwnerDocument().createElementNS(name.startsWith("ds:") ? XMLSignature.XMLNS : XADES, name));
        return parent;
    }

    private static void addDigest(Element parent, String digest) {
        add(parent, "ds:DigestMethod").setAttributeNS(null, "Algorithm", DigestMethod.SHA1);
        add(parent, "ds:DigestValue").setTextContent(digest);
    }

    /** Aside first, so that the file is the old one or the new one, whole. */
    private static void write(Document document, Path name) throws Exception {
        Path file = Files.exists(name) ? name.toRealPath() : name; // a link stays one
        Path aside = file.resolveSibling("." + UUID.randomUUID() + ".tmp");
        try (FileChannel channel = FileChannel.open(aside, StandardOpenOption.CREATE_NEW, StandardOpenOption.WRITE)) {
            if (Files.exists(file))
                Files.setPosixFilePermissions(aside, Files.getPosixFilePermissions(file));
            DOMImplementationLS writers = (DOMImplementationLS) document.getImplementation();
            LSOutput output = writers.createLSOutput();
            output.setEncoding("UTF-8");
            output.setByteStream(Channels.newOutputStream(channel));
            if (!writers.createLSSerializer().write(document, output))
                throw new Report.Refusal(1, "Al grabar archivo (" + file + ")");
            channel.force(true);
            Files.move(aside, file, StandardCopyOption.ATOMIC_MOVE);
        } finally {
            Files.deleteIfExists(aside);
        }
    }
}
