import { useMemo } from 'react';
import { SESSION_SHARE } from '../../../main/account/feature-flags.ts';
import { useApi } from '../../kit/api.tsx';
import { type LateText, lateText } from '../../kit/clips/clip.ts';
import { useTellLate } from '../../kit/data/late-failures.ts';
import { useStore } from '../../kit/data/store.ts';
import { usePageNotice } from '../../kit/page/page-notice.ts';
import { reportShared } from '../../kit/sessions/copy-session-link.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { createShareLink, type ShareLink, type ShareState } from './share-link.ts';

export interface ShareLinkControls
  extends Omit<ShareState, 'audioRefused'>,
    Pick<ShareLink, 'choose' | 'copy' | 'close' | 'dismiss' | 'askStop' | 'cancelStop' | 'stop'> {
  /** There is a link that can be ended. */
  exists: boolean;
  audioOffered: boolean;
  /** The link was copied, for a few seconds. */
  notice?: string;
  /** Opens the panel; for a shared session once its link is known. */
  show: () => void;
}

/** Whether sessions can be shared by a link at all. */
export function useSessionShareEnabled(): boolean {
  return useExperiments().flags[SESSION_SHARE] === true;
}

/** The public link of the session that a page shows, for its `ShareLinkPopover` and `ShareLinkNotice`. */
export function useShareLink(
  sessionId: string | undefined,
  { shared, hasAudio }: { shared: boolean; hasAudio: boolean },
): ShareLinkControls {
  const api = useApi();
  const [notice, setNotice] = usePageNotice();
  const tellLate = useTellLate();

  const share = useMemo(() => {
    let address: LateText | undefined;
    const link = createShareLink({
      library: api.library,
      sessionId: sessionId ?? '',
      copyText: async (text) => address?.write(text),
      onCopied() {
        reportShared(api, sessionId ?? '');
        setNotice(t('session-actions.link-copied'));
      },
      onStopFailed: tellLate,
    });
    async function copy() {
      address = lateText();
      await link.copy();
      address.drop();
    }
    return { ...link, copy };
  }, [api, sessionId, setNotice, tellLate]);
  const { audioRefused, ...state } = useStore(share.state);

  return {
    ...share,
    ...state,
    exists: state.link !== undefined || shared,
    audioOffered: state.link ? state.link.audioOffered === true : hasAudio && !audioRefused,
    notice,
    show() {
      setNotice();
      if (sessionId !== undefined) share.show(shared);
    },
  };
}
