/** Where the Windows installer has put the application, as it wrote down in the registry. */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { registryTool } from '../system-clock.ts';

/** The namespace in which the installer names its registry keys. */
const INSTALLER_NAMESPACE = Buffer.from('50e065bc313411e69bab38c9862bdaf3', 'hex');
const REGISTRY_TIMEOUT_MS = 5000;

/** Where Windows has the application registered; nothing also when the registry can't be asked. */
export function registeredInstallFolder(appUserModelId: string): string | undefined {
  try {
    return parseInstallLocation(exportedKey(`HKCU\\Software\\${nsisGuid(appUserModelId)}`));
  } catch {
    return undefined;
  }
}

/** An export, since a query answers in the code page of the console, which loses letters of a path. */
function exportedKey(key: string): string {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-install-'));
  try {
    const file = join(folder, 'install.reg');
    execFileSync(registryTool(), ['export', key, file, '/y'], {
      timeout: REGISTRY_TIMEOUT_MS,
      windowsHide: true,
      stdio: 'ignore',
    });
    return readFileSync(file, 'utf16le');
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

export function parseInstallLocation(exported: string): string | undefined {
  const line = /^"InstallLocation"="((?:[^"\\]|\\.)*)"\s*$/m.exec(exported);
  return line?.[1]?.replace(/\\(.)/g, '$1');
}

/** The installer's id: a UUID (version 5) made from the application's. */
export function nsisGuid(appUserModelId: string): string {
  const digest = createHash('sha1').update(INSTALLER_NAMESPACE).update(appUserModelId).digest();
  digest.writeUInt8((digest.readUInt8(6) & 0x0f) | 0x50, 6);
  digest.writeUInt8((digest.readUInt8(8) & 0x3f) | 0x80, 8);
  return digest.toString('hex', 0, 16).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
