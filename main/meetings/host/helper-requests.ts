// biome-ignore-all lint/correctness/useHookAtTopLevel: `useAfter` and `useLive` are choices of a person, and no hooks.
/** What the helper asks of the rest of the application, which the host only hands on. */
import type { DeviceFile } from '../../files/send-file.ts';
import type { AudioSource, HelperPanelMessage, LiveTab, MeetingMessage } from '../helper/helper-protocol.ts';

/** The live meeting's services, as the helper reaches them. */
export interface LiveRequests {
  pcm: (meetingId: string, source: AudioSource, t: number, data: Buffer) => void;
  addToNotes: (meetingId: string, lineId: string) => void;
  editNotes: (meetingId: string, baseRev: number, text: string) => void;
  useAfter: (meetingId: string, always: boolean) => void;
  useLive: (meetingId: string) => void;
  dismissLanguageHint: (meetingId: string) => void;
  ask: (meetingId: string, requestId: string, question: string, files: DeviceFile[]) => void;
  askAddToNotes: (meetingId: string, requestId: string) => void;
  askOpen: (meetingId: string) => void;
}

export interface HelperRequests {
  live: () => LiveRequests;
  /** The capsule after a meeting was closed, for good. */
  ending: { close: () => void };
  openNoriva: (tab?: LiveTab) => void;
  openSettings: () => void;
  permissionNeeded: (bundleId: string | null) => void;
  heldCallEnded: (bundleId: string) => void;
  discardFailed: () => void;
}

type Request =
  | HelperPanelMessage
  | Extract<MeetingMessage, { type: 'pcm' | 'discardFailed' | 'permissionNeeded' | 'heldCallEnded' }>;

export function passOn(request: Request, to: HelperRequests): unknown {
  const live = to.live();
  switch (request.type) {
    case 'pcm':
      return live.pcm(request.meetingId, request.source, request.t, Buffer.from(request.data, 'base64'));
    case 'discardFailed':
      return to.discardFailed();
    case 'permissionNeeded':
      return to.permissionNeeded(request.bundleId);
    case 'heldCallEnded':
      return to.heldCallEnded(request.bundleId);
    case 'openNoriva':
      return to.openNoriva(request.tab);
    case 'openSettings':
      return to.openSettings();
    case 'endingClosed':
      return to.ending.close();
    case 'addToNotes':
      return live.addToNotes(request.meetingId, request.lineId);
    case 'notesEdit':
      return live.editNotes(request.meetingId, request.baseRev, request.text);
    case 'useAfterMeeting':
      return live.useAfter(request.meetingId, request.always);
    case 'useLiveText':
      return live.useLive(request.meetingId);
    case 'dismissLanguageHint':
      return live.dismissLanguageHint(request.meetingId);
    case 'ask':
      return live.ask(request.meetingId, request.requestId, request.question, request.files ?? []);
    case 'askAddToNotes':
      return live.askAddToNotes(request.meetingId, request.requestId);
    case 'askOpen':
      return live.askOpen(request.meetingId);
  }
}
