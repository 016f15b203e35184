/** The profile as pages change it. The back end has a copy of it, for those who share things with the account. */
import type { QuarroApi } from '../back-end/back-end-client.ts';
import { describeError } from '../back-end/quarro-api-error.ts';
import type { AuthService } from '../sign-in/sign-in-service.ts';

export interface PageProfileDeps {
  auth: Pick<AuthService, 'setName' | 'setPhoto'>;
  api: Pick<QuarroApi, 'syncUserProfile'>;
}

export function createPageProfile({ auth, api }: PageProfileDeps) {
  /** Nobody waits for the copy: the change itself is made by then. */
  function syncCopy(): void {
    api.syncUserProfile().catch((failure: unknown) => {
      console.warn('[profile] quarro-users not updated:', describeError(failure));
    });
  }

  return {
    async setName(firstName: string, lastName: string): Promise<void> {
      await auth.setName(firstName, lastName);
      syncCopy();
    },
    async setPhoto(jpeg: Uint8Array, preview: string): Promise<void> {
      await auth.setPhoto({ bytes: jpeg, type: 'image/jpeg' }, preview);
      syncCopy();
    },
  };
}
