import { shell } from 'electron';

/** For links out of a page, which may say anything. Only secure addresses are followed. */
export function openInBrowser(address: string): void {
  if (URL.parse(address)?.protocol !== 'https:') return;
  shell.openExternal(address).catch(() => console.warn('[windows] no browser opened for a link.'));
}
