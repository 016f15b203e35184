/** What this build is: the commit it was made from, and the name under which Windows knows it. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

export function buildCommit(appPath: string): string | undefined {
  try {
    const { gitCommit } = JSON.parse(readFileSync(join(appPath, 'package.json'), 'utf8'));
    return typeof gitCommit === 'string' && /^[0-9a-f]{40}$/.test(gitCommit) ? gitCommit : undefined;
  } catch {
    return undefined;
  }
}

const APP_ID = 'com.korvanelabs.noriva.desktop';

/** Builds that can be installed side by side are told apart by it. */
export function appUserModelId(appName: string): string {
  if (appName === 'Noriva Staging') return `${APP_ID}.staging`;
  return appName === 'Noriva Internal' ? `${APP_ID}.internal` : APP_ID;
}
