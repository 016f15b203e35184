/**
 * The profile of whoever is signed in: what the provider last confirmed, with the person's own changes laid
 * over it until the provider has caught up. Reads overlap with each other and with changes, so each is numbered
 * when it is sent, and one that was overtaken is dropped.
 */
import type { Schedule } from '../../base/schedule.ts';
import type { AccountProfile } from '../sign-in/auth-state.ts';
import { type FrontendApi, isSessionEnded, type ProfileImage } from '../sign-in/frontend-api.ts';
import { AuthRequiredError, StaleSessionError } from '../sign-in/sign-in-errors.ts';
import { describeError } from '../sign-in/sign-in-failures.ts';
import type { SignInFlow } from '../sign-in/sign-in-flow.ts';
import type { StoredTokens, TokenVault } from '../sign-in/token-vault.ts';
import { fullName, pictureOf, profileOf, sameProfile } from './provider-profile.ts';

const AVATAR_RETRIES = 5;
const AVATAR_RETRY_MS = 2000;

export interface AccountProfileDeps {
  vault: TokenVault;
  fapi: FrontendApi;
  flow: SignInFlow;
  /** A picture as a data address. */
  loadAvatar: (address: string) => Promise<string | undefined>;
  schedule: Schedule;
}

export interface AccountProfileService {
  /** Shows a sign-in with the profile that the provider confirmed. */
  confirm: (generation: number, profile: AccountProfile | undefined) => void;
  refreshProfile: (generation: number) => Promise<void>;
  setName: (firstName: string, lastName: string) => Promise<void>;
  /** The preview shows until the provider gives the new picture back. */
  setPhoto: (image: ProfileImage, preview: string) => Promise<void>;
}

interface PendingEdit {
  generation: number;
  change: AccountProfile;
  /** The provider took the new picture, but no read has brought it back yet. */
  awaitsPicture: boolean;
}

export function createAccountProfile(deps: AccountProfileDeps): AccountProfileService {
  const { vault, fapi, flow, loadAvatar, schedule } = deps;
  let confirmed: AccountProfile | undefined;
  let pendingEdits: PendingEdit[] = [];
  let profileReadsSent = 0;
  /** Reads up to this number change nothing any more. */
  let profileReadKept = 0;

  function confirm(generation: number, profile: AccountProfile | undefined): void {
    if (!flow.isCurrent(generation)) return;
    confirmed = profile;
    showProfile(generation);
  }

  function showProfile(generation: number): void {
    let account = confirmed;
    for (const edit of pendingEdits) {
      if (edit.generation === generation) account = { ...account, ...edit.change };
    }
    flow.publish(generation, { status: 'signed_in', account });
  }

  async function refreshProfile(generation: number, retried = 0): Promise<void> {
    try {
      const pictureResolved = await readProfile(generation);
      if (pictureResolved || retried >= AVATAR_RETRIES || !flow.isCurrent(generation)) return;
      schedule(() => void refreshProfile(generation, retried + 1), AVATAR_RETRY_MS * 2 ** retried);
    } catch (failure) {
      if (failure instanceof StaleSessionError) return;
      console.error('[auth] profile refresh failed:', describeError(failure));
    }
  }

  /** Answers whether the picture is known now: loaded, or known to be none. */
  async function readProfile(generation: number): Promise<boolean> {
    const stored = await vault.read();
    if (!stored || !flow.isCurrent(generation)) return true;
    const number = ++profileReadsSent;
    const { response: user, clientToken } = await fapi.getUser(stored.clientToken, stored.sessionId);
    await keepToken(generation, stored.clientToken, clientToken);
    const picture = pictureOf(user);
    const avatar = picture && (await loadAvatar(picture).catch(() => undefined));
    const pictureResolved = !picture || avatar !== undefined;
    const profile = profileOf(user, pictureResolved ? avatar : stored.account?.avatar);
    if (!profile) return true;
    if (number > profileReadKept) {
      profileReadKept = number;
      await keepProfile(generation, profile, pictureResolved);
    }
    return pictureResolved;
  }

  async function keepProfile(
    generation: number,
    profile: AccountProfile,
    pictureResolved: boolean,
  ): Promise<void> {
    await vault
      .view(generation)
      .update((stored) => (sameProfile(stored.account, profile) ? stored : { ...stored, account: profile }));
    if (pictureResolved) {
      pendingEdits = pendingEdits.filter((edit) => edit.generation !== generation || !edit.awaitsPicture);
    }
    confirm(generation, profile);
  }

  /** What another request has stored since this one was sent is newer than what this one's answer brought. */
  async function keepToken(generation: number, sentWith: string, rotated = sentWith): Promise<void> {
    await vault
      .view(generation)
      .update((stored) =>
        stored.clientToken === sentWith && rotated !== sentWith
          ? { ...stored, clientToken: rotated }
          : stored,
      )
      .catch((failure: unknown) => {
        if (failure instanceof StaleSessionError) throw failure;
        // The vault remembers it. What the answer brought besides counts all the same.
        console.warn('[auth] a new token could not be kept:', describeError(failure));
      });
  }

  async function editProfile(
    change: AccountProfile,
    send: (credential: StoredTokens) => Promise<{ clientToken?: string }>,
  ): Promise<void> {
    const generation = vault.current();
    const stored = await vault.read();
    if (!stored || flow.getState().status !== 'signed_in' || !flow.isCurrent(generation)) {
      throw new AuthRequiredError();
    }
    const edit: PendingEdit = { generation, change, awaitsPicture: false };
    overtakeReads();
    pendingEdits.push(edit);
    showProfile(generation);

    const reply = await send(stored).catch(async (failure: unknown) => {
      withdraw(edit);
      showProfile(generation);
      if (isSessionEnded(failure)) await flow.handleSessionEnded(generation, stored.clientToken);
      throw failure;
    });

    overtakeReads();
    if (change.avatar) {
      edit.awaitsPicture = true;
    } else {
      withdraw(edit);
      confirm(generation, { ...confirmed, ...change });
    }
    if (!flow.isCurrent(generation)) return;
    await keepToken(generation, stored.clientToken, reply.clientToken);
    await refreshProfile(generation);
  }

  /** The reads under way may answer with the profile from before a change: they are dropped. */
  function overtakeReads(): void {
    profileReadKept = profileReadsSent;
  }

  function withdraw(edit: PendingEdit): void {
    pendingEdits = pendingEdits.filter((each) => each !== edit);
  }

  return {
    confirm,
    refreshProfile: (generation) => refreshProfile(generation),
    setName(firstName, lastName) {
      const name = fullName(firstName, lastName);
      return editProfile({ firstName, lastName, ...(name && { name }) }, ({ clientToken, sessionId }) =>
        fapi.updateUser(clientToken, sessionId, { first_name: firstName, last_name: lastName }),
      );
    },
    setPhoto: (image, preview) =>
      editProfile({ avatar: preview }, ({ clientToken, sessionId }) =>
        fapi.setProfileImage(clientToken, sessionId, image),
      ),
  };
}
