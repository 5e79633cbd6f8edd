package xades;

import java.io.ByteArrayInputStream;
import java.math.BigInteger;
import java.nio.ByteBuffer;
import java.nio.CharBuffer;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.attribute.PosixFilePermissions;
import java.security.KeyFactory;
import java.security.KeyStore;
import java.security.PrivateKey;
import java.security.cert.CertificateFactory;
import java.security.cert.X509Certificate;
import java.security.interfaces.RSAKey;
import java.security.spec.PKCS8EncodedKeySpec;
import java.util.ArrayList;
import java.util.Base64;
import java.util.Collections;
import java.util.HexFormat;
import java.util.List;
import java.util.regex.Pattern;
import javax.crypto.Cipher;
import javax.crypto.EncryptedPrivateKeyInfo;
import javax.crypto.SecretKeyFactory;
import javax.crypto.spec.PBEKeySpec;

/** The store of certificate_store.hpp, whose two settings the program hands over as properties. */
final class Certificates {
    record Signer(PrivateKey key, X509Certificate certificate) {}

    static Signer find(String serial) throws Exception {
        List<String> passwords = passwordLines();
        StringBuilder unread = new StringBuilder();
        try (var files = Files.newDirectoryStream(Invoice.path(System.getProperty("certificados", "")))) {
            for (Path file : files) {
                String name = file.toUri().getPath().replaceAll(".*/", ""); // as UTF-8, whatever the locale
                if (!name.matches("(?i).*\\.(p12|pfx|pem)"))
                    continue;
                char[] password = passwordOf(name, passwords);
                try {
                    for (Signer signer : read(file, password))
                        if (signer.certificate.getSerialNumber().toString(16).equalsIgnoreCase(serial))
                            return signer;
                } catch (Exception problem) {
                    unread.append("\nNo se pudo leer el certificado (" + file + ") " + problem.getMessage());
                    if (!StandardCharsets.US_ASCII.newEncoder().canEncode(CharBuffer.wrap(password)))
                        unread.append(" (Java no admite acentos ni eñes en la contraseña)");
                }
            }
        }
        throw new Report.Refusal(1, "No se encuentra el certificado con NºSerie: " + serial + unread);
    }

    static X509Certificate certificateOf(byte[] der) throws Exception {
        return (X509Certificate) CertificateFactory.getInstance("X.509").generateCertificate(new ByteArrayInputStream(der));
    }

    private static List<String> passwordLines() throws Exception {
        String name = System.getProperty("certificados_claves", "");
        if (name.isEmpty())
            return List.of();
        if (!PosixFilePermissions.toString(Files.getPosixFilePermissions(Invoice.path(name))).endsWith("------"))
            throw new Report.Refusal(1, "Solo su propietario debe poder leer el archivo de contraseñas (" + name + ")");
        byte[] bytes = Files.readAllBytes(Invoice.path(name));
        String text = new String(bytes, StandardCharsets.UTF_8);
        return (text.contains("\uFFFD") ? new String(bytes, "windows-1252") : text.replace("\uFEFF", "")).lines().toList();
    }

    private static char[] passwordOf(String name, List<String> lines) {
        for (String line : lines)
            if (line.regionMatches(true, 0, name + "=", 0, name.length() + 1))
                return line.substring(name.length() + 1).strip().toCharArray();
        return new char[0];
    }

    private static List<Signer> read(Path file, char[] password) throws Exception {
        List<Signer> signers = new ArrayList<>();
        if (file.toString().toLowerCase().endsWith(".pem")) {
            String pem = Files.readString(file, StandardCharsets.ISO_8859_1);
            PrivateKey key = KeyFactory.getInstance("RSA").generatePrivate(keyOf(pem, password));
            for (byte[] der : blocks(pem, "CERTIFICATE"))
                signers.add(new Signer(key, certificateOf(der)));
        } else {
            KeyStore store = KeyStore.getInstance("PKCS12");
            store.load(new ByteArrayInputStream(Files.readAllBytes(file)), password);
            for (String alias : Collections.list(store.aliases()))
                if (store.getKey(alias, password) instanceof PrivateKey key)
                    signers.add(new Signer(key, (X509Certificate) store.getCertificate(alias)));
        }
        signers.removeIf(signer -> !modulusOf(signer.key).equals(modulusOf(signer.certificate.getPublicKey()))
            || !(signer.key instanceof RSAKey));
        return signers;
    }

    private static BigInteger modulusOf(Object key) {
        return key instanceof RSAKey rsa ? rsa.getModulus() : BigInteger.ZERO;
    }

    private static PKCS8EncodedKeySpec keyOf(String pem, char[] password) throws Exception {
        for (byte[] der : blocks(pem, "PRIVATE KEY"))
            return new PKCS8EncodedKeySpec(der);
        for (byte[] der : blocks(pem, "RSA PRIVATE KEY")) // wrapped as version 0 of the algorithm RSA
            return new PKCS8EncodedKeySpec(ByteBuffer.allocate(der.length + 26)
                .putShort((short) 0x3082).putShort((short) (der.length + 22))
                .put(HexFormat.of().parseHex("020100300d06092a864886f70d01010105000482"))
                .putShort((short) der.length).put(der).array());
        for (byte[] der : blocks(pem, "ENCRYPTED PRIVATE KEY")) {
            EncryptedPrivateKeyInfo info = new EncryptedPrivateKeyInfo(der);
            String algorithm = info.getAlgParameters().toString();
            Cipher cipher = Cipher.getInstance(algorithm);
            cipher.init(Cipher.DECRYPT_MODE, SecretKeyFactory.getInstance(algorithm).generateSecret(new PBEKeySpec(password)),
                info.getAlgParameters());
            return info.getKeySpec(cipher);
        }
        throw new Report.Refusal(1, "sin clave privada");
    }

    private static List<byte[]> blocks(String pem, String kind) {
        return Pattern.compile("-----BEGIN " + kind + "-----([^-]*)-----END").matcher(pem).results()
            .map(block -> Base64.getMimeDecoder().decode(block.group(1))).toList();
    }
}
