/** The user's consent to have what they record and write read by AI providers outside the product. */
import { type ReactNode, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { t } from '../../kit/translator.ts';
import { ConsentSheet } from './consent-sheet.tsx';

interface AiDataSharing {
  /** Absent until this screen's own read has answered: what was remembered may have changed since. */
  on?: boolean;
  failed: boolean;
  reload: () => void;
  /** Asks the user to give the consent, or to take it back. */
  ask: (granted: boolean) => void;
  /** To be drawn anywhere in the screen. */
  sheet: ReactNode;
}

export function useAiDataSharing(onGranted?: () => void): AiDataSharing {
  const { aiDataSharing } = useApi().account;
  const read = useSettingRead(SETTING_READS.aiDataSharing);
  const [asked, setAsked] = useState<boolean>();
  const [outcome, setOutcome] = useState<'busy' | 'failed'>();

  const failed = read.message !== undefined;
  const isKnown = read.status === 'ready' && !read.stale && !failed;

  async function answer(granted: boolean) {
    setOutcome('busy');
    const result = await aiDataSharing.set(granted).catch(() => undefined);
    if (!result?.ok) return setOutcome('failed');
    read.set(result.value);
    setOutcome(undefined);
    setAsked(undefined);
    if (result.value) onGranted?.();
  }

  function cancel() {
    if (outcome === 'busy') return;
    setOutcome(undefined);
    setAsked(undefined);
  }

  const failure = t(
    asked ? 'settings.ai-data-sharing.save-failed' : 'settings.ai-data-sharing.revoke-failed',
  );
  return {
    on: isKnown ? read.data : undefined,
    failed,
    reload: read.reload,
    ask: setAsked,
    sheet: asked !== undefined && (
      <ConsentSheet
        grants={asked}
        busy={outcome === 'busy'}
        error={outcome === 'failed' ? failure : undefined}
        onConfirm={() => answer(asked)}
        onCancel={cancel}
      />
    ),
  };
}
