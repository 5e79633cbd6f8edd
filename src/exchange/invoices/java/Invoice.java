package xades;

import java.io.InputStream;
import java.net.URI;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;
import javax.xml.crypto.dsig.XMLSignature;
import javax.xml.parsers.DocumentBuilder;
import javax.xml.parsers.DocumentBuilderFactory;
import org.w3c.dom.Document;
import org.w3c.dom.Element;
import org.w3c.dom.Node;
import org.xml.sax.helpers.DefaultHandler;

/** Reading an invoice, and walking its signature from child to child as signature_parts.hpp does. */
final class Invoice {
    static final String XADES_VERSIONS = "http://uri.etsi.org/01903";

    /** As in signature_policy.cpp. */
    record Policy(String identifier, String digest) {
        static final String DESCRIPTION =
            "Política de firma electrónica para facturación electrónica con formato Facturae";
    }

    static Document read(String name) throws Exception {
        DocumentBuilderFactory factory = DocumentBuilderFactory.newDefaultNSInstance();
        factory.setFeature("http://apache.org/xml/features/disallow-doctype-decl", true);
        factory.setAttribute("jdk.xml.maxElementDepth", "256");
        DocumentBuilder builder = factory.newDocumentBuilder();
        builder.setErrorHandler(new DefaultHandler()); // which prints nothing
        try (InputStream bytes = Files.newInputStream(path(name))) {
            return builder.parse(bytes);
        }
    }

    /** Names are UTF-8 whatever the locale, in which Java would encode a plain one. */
    static Path path(String name) {
        StringBuilder address = new StringBuilder(name.startsWith("/") ? "file://" : Path.of("").toUri().toString());
        for (byte part : name.getBytes(StandardCharsets.UTF_8))
            address.append(part == '/' ? "/" : String.format("%%%02x", part));
        return Path.of(URI.create(address.toString()));
    }

    static Policy policyOf(Document document) {
        if (text(part(document.getDocumentElement(), "FileHeader/SchemaVersion")).equals("3.0"))
            return new Policy("http://www.facturae.es/politica de firma formato facturae/"
                + "politica de firma formato facturae v3_0.pdf", "HQvPemjDslVpcNmaJPpbHzhdZ50=");
        return new Policy("http://www.facturae.es/politica_de_firma_formato_facturae/"
            + "politica_de_firma_formato_facturae_v3_1.pdf", "Ohixl6upD6av8N7pEvDABhEL6hM=");
    }

    /** A name is "ds:…", "xades:…", one of any namespace, or "*". */
    static List<Element> children(Element parent, String name) {
        List<Element> found = new ArrayList<>();
        for (Node node = parent == null ? null : parent.getFirstChild(); node != null; node = node.getNextSibling())
            if (node instanceof Element element && (name.equals("*") || isNamed(element, name)))
                found.add(element);
        return found;
    }

    static boolean isNamed(Element element, String name) {
        String address = element.getNamespaceURI() == null ? "" : element.getNamespaceURI();
        return element.getLocalName().equals(name.substring(name.indexOf(':') + 1))
            && (!name.startsWith("ds:") || address.equals(XMLSignature.XMLNS))
            && (!name.startsWith("xades:") || address.startsWith(XADES_VERSIONS));
    }

    static Element part(Element parent, String path) {
        String[] steps = path.split("/", 2);
        for (Element child : children(parent, steps[0])) {
            Element found = steps.length == 1 ? child : part(child, steps[1]);
            if (found != null)
                return found;
        }
        return null;
    }

    static String text(Element element) {
        return element == null ? "" : element.getTextContent().strip();
    }
}
