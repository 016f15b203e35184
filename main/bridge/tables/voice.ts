import type { NotificationDetail, VoiceSettings } from '../../library/people/voice-settings.ts';
import { request } from './operation.ts';

export const voice = {
  settings: request<() => VoiceSettings>(0),
  setMemoryEnabled: request<(enabled: boolean) => VoiceSettings>(1),
  setNotificationDetail: request<(level: NotificationDetail) => VoiceSettings>(1),
  askLater: request<() => void>(0),
  deletePersonVoiceData: request<(personId: string) => void>(1),
};
