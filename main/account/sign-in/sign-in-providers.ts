import { SIGN_IN_PROVIDERS, type SignInProvider } from './auth-state.ts';
import type { FrontendApi } from './frontend-api.ts';

/** The browser sign-ins on offer, asked for once. Without an answer there are none: email codes remain. */
export function createProviderList(fapi: FrontendApi): () => Promise<SignInProvider[]> {
  let providers: Promise<SignInProvider[]> | undefined;

  async function read(): Promise<SignInProvider[]> {
    const { signInProviders } = await fapi.getEnvironment();
    return SIGN_IN_PROVIDERS.filter((provider) => signInProviders.includes(`oauth_${provider}`));
  }

  return async () => {
    providers ??= read();
    try {
      return await providers;
    } catch {
      providers = undefined;
      return [];
    }
  };
}
