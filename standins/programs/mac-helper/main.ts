/**
 * In place of NorivaMacHelper. Its keys, the field that it pastes into, the ring and its pill are cards of the desktop
 * page, and it hears the room.
 */
import type { HelperCommand } from '../../../main/meetings/helper/helper-protocol.ts';
import { linkHelper, readCommands, write } from '../helper-link.ts';
import { createDictation } from './dictation.ts';
import { createMeetings } from './meetings.ts';
import { createRing } from './ring.ts';

if (process.argv[2] === 'location') tellLocation();
else serve();

function tellLocation(): void {
  const place = { latitude: 60.1699, longitude: 24.9384, accuracyMeters: 35 };
  write({ access: 'granted', location: { ...place, capturedAt: new Date().toISOString() } });
}

function serve(): void {
  const tell = linkHelper((message) => {
    for (const part of parts) part.hear(message);
  });
  write({ type: 'ready', capabilities: ['ringDictationV1', 'dictationAutoSendV1', 'ringGesturesV2'] });
  const parts = [createDictation(tell), createRing(tell), createMeetings(tell)];
  readCommands((command: HelperCommand) => {
    for (const part of parts) part.obey(command);
  });
}
