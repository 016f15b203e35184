/** The two answers to whether meetings may be heard. One that doesn't arrive is asked for again by the next meeting. */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { MeetingTranscribe } from '../../../main/meetings/meeting-notes-state.ts';

type Core = BridgeObject['core'];

/** The choice goes first: the answer starts the meeting that waits. */
export async function agreeToNotes(core: Core, choice: MeetingTranscribe) {
  await core.setMeetingTranscribe(choice).catch(() => {});
  await core.answerMeetingExplainer(true).catch(() => {});
}

export async function declineNotes(core: Core) {
  await core.answerMeetingExplainer(false).catch(() => {});
}
