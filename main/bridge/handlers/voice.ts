import { NOTIFICATION_DETAILS } from '../../library/people/voice-settings.ts';
import { flag, oneOf, uuid } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Voice = typeof IpcInvoke.voice;

export interface VoiceDeps {
  voice: ServiceOf<Voice>;
}

export function voiceHandlers({ voice }: VoiceDeps): Handlers<Voice> {
  return {
    settings: handle(() => voice.settings()),
    setMemoryEnabled: handle((enabled) => voice.setMemoryEnabled(flag(enabled, 'answer'))),
    setNotificationDetail: handle((level) =>
      voice.setNotificationDetail(oneOf(level, NOTIFICATION_DETAILS, 'detail')),
    ),
    askLater: handle(() => voice.askLater()),
    deletePersonVoiceData: handle((personId) => voice.deletePersonVoiceData(uuid(personId))),
  };
}
