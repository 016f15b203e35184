/** Whether the product may remember voices, and how much it tells of them. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { booleanOf, oneOf, present } from '../../base/values/stored-values.ts';
import type { LibraryChange } from '../library-change.ts';
import { announced } from '../settings/write-chain.ts';
import { NOTIFICATION_DETAILS, type NotificationDetail, type VoiceSettings } from './voice-settings.ts';

export interface VoiceDeps {
  api: Pick<QuarroApi, 'getSettingsExtras' | 'patchSettingsExtras' | 'deletePersonVoiceData'>;
  onChange: (change: LibraryChange) => void;
}

export type Voice = ReturnType<typeof createVoice>;

export function createVoice({ api, onChange }: VoiceDeps) {
  let askedLater: true | undefined;

  async function settings(): Promise<VoiceSettings> {
    const { voiceMemoryEnabled, notificationDetailLevel } = await api.getSettingsExtras();
    return present<VoiceSettings>({
      memoryEnabled: booleanOf(voiceMemoryEnabled),
      notificationDetail: oneOf(NOTIFICATION_DETAILS, notificationDetailLevel) ?? 'minimal',
      askedLater,
    });
  }

  async function write(extras: object): Promise<VoiceSettings> {
    await announced(api.patchSettingsExtras(extras), () => onChange({ kind: 'settings' }));
    return settings();
  }

  return {
    settings,
    setMemoryEnabled: (enabled: boolean) => write({ voiceMemoryEnabled: enabled }),
    setNotificationDetail: (level: NotificationDetail) => write({ notificationDetailLevel: level }),
    askLater(): void {
      askedLater = true;
      onChange({ kind: 'settings' });
    },
    /** The next sign-in is asked again. */
    reset(): void {
      askedLater = undefined;
    },
    deletePersonVoiceData: (personId: string): Promise<void> =>
      announced(api.deletePersonVoiceData(personId), () => onChange({ kind: 'people' })),
  };
}
