/** What happens before the account leaves this computer: its meeting ends, and its agents are told to finish up. */
import { t } from '../../../catalogs/app-language.ts';
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { MeetingEndWait } from './meeting-end-wait.ts';
import type { Ask } from './question.ts';
import { createSignOutGuard, type SignOutGuardDeps } from './sign-out-guard.ts';

export interface SignOutDeps extends Pick<SignOutGuardDeps, 'outbox' | 'mint'> {
  ask: Ask;
  /** Has every page hand over what is typed in it, and waits until it is written. */
  takeLastWords: () => Promise<unknown>;
  meetingEnds: Pick<MeetingEndWait, 'wait'>;
  meetings: {
    underWay: () => boolean;
    /** The meeting that is shown live, which the back end hears the end of. */
    liveId: () => string | undefined;
    end: () => void;
  };
  /** Lets the agents of this computer finish what they are at, and then leave the account. */
  beginDraining: () => Promise<void>;
}

/** Answers whether the sign-out may go on. */
export function createBeforeSignOut(deps: SignOutDeps): () => Promise<boolean> {
  const { ask, takeLastWords, outbox, mint, meetingEnds, meetings, beginDraining } = deps;

  async function endMeeting(): Promise<void> {
    const liveId = meetings.liveId();
    // Before the meeting is told, or its end could come unheard.
    const ended = liveId === undefined || meetingEnds.wait(liveId);
    meetings.end();
    if (!(await ended)) console.info('[meeting] signing out before the meeting’s End reached the server');
  }

  const mayGo = createSignOutGuard({
    outbox,
    mint,
    meetingUnderWay: meetings.underWay,
    endMeeting,
    confirmEndMeeting: () =>
      ask({
        message: t('dialogs.meeting-sign-out'),
        detail: t('dialogs.meeting-sign-out-detail'),
        stay: t('dialogs.cancel'),
        proceed: t('dialogs.end-meeting-sign-out'),
      }),
    confirmDiscard: (count) =>
      ask({
        message: count === undefined ? t('dialogs.unsent-unknown') : t('dialogs.unsent', { count }),
        detail: t('dialogs.unsent-detail'),
        stay: t('dialogs.cancel'),
        proceed: t('dialogs.discard'),
      }),
  });

  return async () => {
    await takeLastWords();
    if (!(await mayGo())) return false;
    // While a question stood, or a meeting came to its end, somebody may have gone on typing in another window.
    await takeLastWords();
    await beginDraining().catch((failure) =>
      console.error('[agents] could not tell the daemon to finish up:', describeError(failure)),
    );
    return true;
  };
}
