/**
 * Tells the core whom the system trusts. On a Mac the answer can take minutes, for which everything else in its
 * process stands still. So it is a program of its own: a mere thread would also hold up the quit until then.
 */
import tls from 'node:tls';

const { getCACertificates }: typeof tls & { getCACertificates?: (which: 'system') => string[] } = tls;
process.parentPort.postMessage(getCACertificates?.('system') ?? []);
