import { t } from '../../../catalogs/app-language.ts';
import { BrowserUnavailableError, SignInError } from './sign-in-errors.ts';

export interface BrowserDeps {
  platform: string;
  /** Opens an address in the person's default browser. */
  openExternal: (address: string) => Promise<void>;
}

export async function openSignInPage(page: string, { platform, openExternal }: BrowserDeps): Promise<void> {
  if (!URL.canParse(page) || new URL(page).protocol !== 'https:') {
    throw new SignInError(t('sign-in.not-secure'));
  }
  // Windows may have no default browser set, but it has Edge.
  const addresses = platform === 'win32' ? [page, `microsoft-edge:${page}`] : [page];
  for (const address of addresses) {
    try {
      return await openExternal(address);
    } catch {
      // The next one may open.
    }
  }
  throw new BrowserUnavailableError();
}
