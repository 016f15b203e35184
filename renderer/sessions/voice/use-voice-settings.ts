import type { VoiceSettings } from '../../../main/library/people/voice-settings.ts';
import { useApi } from '../../kit/api.tsx';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { useCached } from '../../kit/data/use-cached.ts';

const NOTHING: VoiceSettings = { notificationDetail: 'minimal' };

/** Read only while something uses them. `keep` has them there at once when the window starts anew. */
export function useVoiceSettings(isUsed: boolean, keep = false): CachedRead<VoiceSettings> {
  const { voice } = useApi();
  return useCached(async () => (isUsed ? voice.settings() : NOTHING), `voice-settings:${isUsed}`, {
    live: ['settings'],
    keep,
  });
}
