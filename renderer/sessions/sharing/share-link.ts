/**
 * The public link of an open session: what it shows, and how it is copied, changed and ended. Ending it doesn't wait
 * for a request that is under way. Whatever that answers is about a link which the user has ended, and is dropped.
 */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { SessionShareLink, SessionSharePatch } from '../../../main/library/records/session-share.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { createStore } from '../../kit/data/store.ts';
import { t } from '../../kit/translator.ts';

export type SharedPart = 'transcript' | 'audio';

export interface ShareState {
  link?: SessionShareLink;
  /** As the switches stand: what the link shows, or will once there is one. */
  choices: Record<SharedPart, boolean>;
  busy: boolean;
  /** The back end doesn't let the recording itself be shared. */
  audioRefused: boolean;
  open: boolean;
  /** Asks whether the link should really end. */
  confirming: boolean;
  problem?: string;
}

const NOTHING_MORE = { transcript: false, audio: false };
const CLOSED: ShareState = {
  choices: NOTHING_MORE,
  busy: false,
  audioRefused: false,
  open: false,
  confirming: false,
};

interface ShareLinkDeps {
  library: Pick<BridgeObject['library'], 'shareSession' | 'stopSharing'>;
  sessionId: string;
  copyText: (text: string) => Promise<void>;
  onCopied: () => void;
  /** The link goes on, which its owner may not hear from the page any more. */
  onStopFailed: (problem: string) => void;
}

export type ShareLink = ReturnType<typeof createShareLink>;

export function createShareLink({ library, sessionId, copyText, onCopied, onStopFailed }: ShareLinkDeps) {
  const state = createStore(CLOSED);
  const change = (part: Partial<ShareState>) => state.set({ ...state.get(), ...part });
  /** Grows whenever the user ends the link. */
  let ended = 0;

  /** Takes what the work answers, unless the link was ended meanwhile. */
  async function whileBusy(
    fallback: string,
    work: (isCurrent: () => boolean) => Promise<Partial<ShareState>>,
  ) {
    const began = ended;
    const isCurrent = () => ended === began;
    change({ busy: true, problem: undefined });
    const outcome = await work(isCurrent).catch((failure) => failed(failureText(failure, fallback)));
    if (isCurrent()) change({ ...outcome, busy: false });
  }

  function failed(problem: string): Partial<ShareState> {
    if (problem !== t('errors.share-audio-unavailable')) return { problem };
    const { choices, link } = state.get();
    return {
      problem,
      audioRefused: true,
      choices: { ...choices, audio: false },
      link: link && { ...link, audio: false, audioOffered: false },
    };
  }

  return {
    state,

    async show(isShared: boolean) {
      if (!isShared) return state.set({ ...CLOSED, open: true });
      await whileBusy(t('share.link.make-failed'), async () => ({
        ...withLink(await library.shareSession(sessionId, {})),
        open: true,
      }));
    },

    async choose(part: SharedPart, shown: boolean) {
      const { choices, link } = state.get();
      change({ problem: undefined, choices: { ...choices, [part]: shown } });
      if (!link) return;
      const patch: SessionSharePatch = { [part]: shown };
      await whileBusy(t('share.link.change-failed'), (isCurrent) =>
        library.shareSession(sessionId, patch).then(withLink, (failure) => {
          if (isCurrent()) change({ choices });
          throw failure;
        }),
      );
    },

    async copy() {
      await whileBusy(t('share.link.make-failed'), async (isCurrent) => {
        const { choices, link: known } = state.get();
        const link = known ?? (await library.shareSession(sessionId, { ...choices }));
        if (!isCurrent()) return {};
        // It exists from now on, even if it can't be copied.
        change(withLink(link));
        await copyText(link.url);
        if (isCurrent()) onCopied();
        return { open: false };
      });
    },

    close: () => change({ open: false }),
    dismiss: () => change({ problem: undefined }),
    askStop: () => change({ open: false, confirming: true }),
    cancelStop: () => change({ open: true, confirming: false }),

    async stop() {
      ended++;
      state.set({ ...CLOSED, audioRefused: state.get().audioRefused });
      const began = ended;
      await library.stopSharing(sessionId).catch((failure) => {
        const problem = failureText(failure, t('share.link.stop-failed'));
        onStopFailed(problem);
        if (ended === began) change({ problem });
      });
    },
  };
}

function withLink(link: SessionShareLink): Partial<ShareState> {
  const { transcript, audio } = link;
  return { link, choices: { transcript, audio } };
}
