package xades;

import static xades.Invoice.children;
import static xades.Invoice.part;
import static xades.Invoice.text;

import java.math.BigInteger;
import java.security.PublicKey;
import java.security.interfaces.RSAPublicKey;
import java.util.Base64;
import java.util.HashSet;
import java.util.List;
import java.util.Locale;
import java.util.Set;
import java.util.regex.Matcher;
import java.util.regex.Pattern;
import javax.xml.crypto.URIDereferencer;
import javax.xml.crypto.dom.DOMURIReference;
import javax.xml.crypto.dsig.*;
import javax.xml.crypto.dsig.dom.DOMValidateContext;
import org.w3c.dom.Document;
import org.w3c.dom.Element;
import org.w3c.dom.Node;

/** Checks the signature of an invoice as signature_verification.cpp does. Argument: the file. */
public final class EjemploXADESValidacion {
    private static final String ALTERED = "Firma inválida: firma y/o certificados alterados";
    private static final String WRONG_POLICY = "Política inválida";

    // The format prescribes SHA-1, which the JDK's secure validation refuses. These limits take its place.
    private static final int MOST_REFERENCES = 100;
    private static final int MOST_TRANSFORMS = 5;
    private static final Set<String> ALGORITHMS = Set.of(
        SignatureMethod.RSA_SHA1, SignatureMethod.RSA_SHA256, SignatureMethod.RSA_SHA512,
        DigestMethod.SHA1, DigestMethod.SHA256, DigestMethod.SHA512, Transform.ENVELOPED,
        CanonicalizationMethod.INCLUSIVE, CanonicalizationMethod.INCLUSIVE_WITH_COMMENTS,
        CanonicalizationMethod.EXCLUSIVE, CanonicalizationMethod.EXCLUSIVE_WITH_COMMENTS,
        "http://www.w3.org/2006/12/xml-c14n11", "http://www.w3.org/2006/12/xml-c14n11#WithComments");
    private static final Pattern WITHOUT_SIGNATURE = Pattern.compile("not\\(ancestor-or-self::(\\w+):Signature\\)");
    private static final Set<String> ROLES =
        Set.of("", "supplier", "emisor", "customer", "receptor", "third party", "tercero");

    private static Report report;

    public static void main(String[] arguments) {
        report = Report.of(() -> check(Invoice.read(arguments[0])));
    }

    public static Object returnValue() {
        return report;
    }

    private static void require(boolean holds, int code, String reason) throws Report.Refusal {
        if (!holds)
            throw new Report.Refusal(code, reason);
    }

    private static void check(Document document) throws Exception {
        Element signature = part(document.getDocumentElement(), "ds:Signature");
        require(signature != null, 20, "Firma inválida: no se encontró el nodo de firma");
        Element keyInfo = part(signature, "ds:KeyInfo");
        Element certificate = part(keyInfo, "ds:X509Data/ds:X509Certificate");
        require(certificate != null, 32, "Firma inválida: no se encontró un certificado válido");
        require(countSignatures(document.getDocumentElement(), new HashSet<>()) == 1, 1, ALTERED);

        Set<String> targets = targetsOf(part(signature, "ds:SignedInfo"));
        Element properties = null;
        for (Element object : children(signature, "ds:Object")) {
            Element candidate = part(object, "xades:QualifyingProperties/xades:SignedProperties");
            if (candidate != null && targets.contains("#" + candidate.getAttribute("Id")))
                properties = candidate;
        }
        require(targets.contains("") && targets.contains("#" + keyInfo.getAttribute("Id")) && properties != null, 1, ALTERED);

        PublicKey key = Certificates.certificateOf(Base64.getMimeDecoder().decode(text(certificate))).getPublicKey();
        checkKeyValue(part(keyInfo, "ds:KeyValue/ds:RSAKeyValue"), key);
        checkValues(signature, key);
        checkRole(part(properties, "xades:SignedSignatureProperties/xades:SignerRole"));
        checkPolicy(part(properties, "xades:SignedSignatureProperties/xades:SignaturePolicyIdentifier"), Invoice.policyOf(document));
    }

    /** Those outside any other. On its way it makes the Ids known, and refuses one that stands twice. */
    static int countSignatures(Element element, Set<String> ids) throws Report.Refusal {
        if (!element.getAttributeNS(null, "Id").isEmpty()) {
            require(ids.add(element.getAttributeNS(null, "Id").toUpperCase(Locale.ROOT)), 1, ALTERED);
            element.setIdAttributeNS(null, "Id", true);
        }
        int count = 0;
        for (Element child : children(element, "*"))
            count += countSignatures(child, ids);
        return Invoice.isNamed(element, "ds:Signature") ? 1 : count;
    }

    /** What the references name, all inside the file and by known algorithms. */
    private static Set<String> targetsOf(Element signedInfo) throws Report.Refusal {
        List<Element> references = children(signedInfo, "ds:Reference");
        require(signedInfo != null && references.size() <= MOST_REFERENCES, 1, ALTERED);
        requireKnownAlgorithms(signedInfo);
        Set<String> targets = new HashSet<>();
        for (Element reference : references) {
            String target = reference.getAttribute("URI");
            require(target.matches("|#[^()]+") && children(part(reference, "ds:Transforms"), "*").size() <= MOST_TRANSFORMS, 1, ALTERED);
            targets.add(target);
        }
        return targets;
    }

    private static void requireKnownAlgorithms(Element element) throws Report.Refusal {
        require(!element.hasAttribute("Algorithm") || ALGORITHMS.contains(element.getAttribute("Algorithm"))
            || leavesOutSignature(element), 1, ALTERED);
        for (Element child : children(element, "*"))
            requireKnownAlgorithms(child);
    }

    /** The one XPath that is run: some signers say with it that the document is signed without its signature. */
    private static boolean leavesOutSignature(Element transform) {
        List<Element> paths = children(transform, "*");
        if (!transform.getAttribute("Algorithm").equals(Transform.XPATH) || paths.size() != 1
                || paths.get(0).getChildNodes().getLength() != 1 // the JDK reads only the first text
                || !(transform.getParentNode().getParentNode() instanceof Element reference)
                || !reference.getAttribute("URI").isEmpty())
            return false;
        Matcher path = WITHOUT_SIGNATURE.matcher(text(paths.get(0)));
        return path.matches() && XMLSignature.XMLNS.equals(paths.get(0).lookupNamespaceURI(path.group(1)));
    }

    /** A receiver that takes the key from there must not find another one than the certificate's. */
    private static void checkKeyValue(Element value, PublicKey key) throws Report.Refusal {
        String modulus = text(part(value, "ds:Modulus")), exponent = text(part(value, "ds:Exponent"));
        require(modulus.isEmpty() || exponent.isEmpty() || key instanceof RSAPublicKey rsa
            && numberOf(modulus).equals(rsa.getModulus()) && numberOf(exponent).equals(rsa.getPublicExponent()), 10, ALTERED);
    }

    private static BigInteger numberOf(String base64) {
        return new BigInteger(1, Base64.getMimeDecoder().decode(base64));
    }

    private static void checkValues(Element element, PublicKey key) throws Exception {
        require(key instanceof RSAPublicKey rsa && rsa.getModulus().bitLength() >= 1024, 11, ALTERED);
        XMLSignatureFactory factory = XMLSignatureFactory.getInstance("DOM");
        DOMValidateContext context = new DOMValidateContext(key, element);
        context.setProperty("org.jcp.xml.dsig.secureValidation", false);
        URIDereferencer usual = factory.getURIDereferencer();
        context.setURIDereferencer((reference, in) ->
            usual.dereference(reference.getURI() != null ? reference : wholeDocument(element.getOwnerDocument()), in));
        XMLSignature signature = factory.unmarshalXMLSignature(context);
        require(signature.getSignatureValue().validate(context), 11, ALTERED);
        require(signature.validate(context), 12, ALTERED);
    }

    /** What a reference without an address means. */
    private static DOMURIReference wholeDocument(Document document) {
        Element holder = document.createElement("Reference");
        holder.setAttribute("URI", "");
        return new DOMURIReference() {
            public Node getHere() { return holder.getAttributeNode("URI"); }
            public String getURI() { return ""; }
            public String getType() { return null; }
        };
    }

    private static void checkRole(Element role) throws Report.Refusal {
        if (role == null)
            return;
        List<Element> claimed = children(part(role, "xades:ClaimedRoles"), "*");
        require(claimed.size() == 1, 22, WRONG_POLICY);
        require(ROLES.contains(text(claimed.get(0)).toLowerCase(Locale.ROOT)), 23, WRONG_POLICY);
    }

    private static void checkPolicy(Element identifier, Invoice.Policy policy) throws Report.Refusal {
        require(identifier != null, 24, WRONG_POLICY);
        Element id = part(identifier, "xades:SignaturePolicyId");
        require(id != null, 25, WRONG_POLICY);
        Element hash = part(id, "xades:SigPolicyHash");
        require(hash != null, 26, WRONG_POLICY);
        require(text(part(id, "xades:SigPolicyId/xades:Identifier")).equalsIgnoreCase(policy.identifier()), 27,
            "Política de firma desconocida");
        Element method = part(hash, "ds:DigestMethod");
        require(method != null, 29, WRONG_POLICY);
        require(method.getAttribute("Algorithm").equalsIgnoreCase(DigestMethod.SHA1), 30,
            "Política de firma: algoritmo de hash no soportado");
        require(text(part(hash, "ds:DigestValue")).equals(policy.digest()), 28,
            "Esquema de firma no se ajusta a los definidos en la política");
    }
}
