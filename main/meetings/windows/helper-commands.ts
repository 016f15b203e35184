import type { HelperCommand } from '../helper/helper-protocol.ts';
import type { HelperParts } from './helper-parts.ts';

/** What the host asks about meetings. Any other command is passed over. */
export function takeMeetingCommand(parts: HelperParts, command: HelperCommand): unknown {
  const { context, panel, calls, devices, reports, recordings, ending } = parts;
  const { enqueue } = context;
  const isActive = (meetingId: string) => recordings.active()?.manifest.meetingId === meetingId;

  switch (command.type) {
    case 'meetings':
      return turnMeetings(parts, command.enabled);
    // Windows asks for no permission, so no call is ever held back for it.
    case 'startHeld':
    case 'startManually':
      return enqueue(() => recordings.start());
    case 'endMeeting': {
      const { meetingId } = command;
      return enqueue(() => (!meetingId || isActive(meetingId)) && recordings.end('the user ended it'));
    }
    case 'pause':
      return enqueue(recordings.pause);
    case 'resume':
      return enqueue(recordings.resume);
    case 'done':
      return enqueue(() => reports.done(command.meetingId));
    case 'live':
      return recordings.setLive(command.enabled);
    case 'devices':
      return devices.setForNextMeeting(command);
    case 'appSettings':
      return calls.apps.setSettings(command.apps);
    case 'addApp':
      return calls.apps.add(command.path);
    case 'endingNotice':
      return ending.setNotice(command.enabled);
    case 'notesOutcome':
      return ending.notesOutcome(command.meetingId, command.outcome);
    case 'pageInFront':
      return panel.pageInFront(command.front);
    case 'pillPlace':
      return panel.placePill(command.edge, command.along, command.display);
    case 'notes':
      return panel.notes(fieldsOf(command));
    case 'liveLines':
      return isActive(command.meetingId) && panel.live(fieldsOf(command));
    case 'askAnswer':
      return isActive(command.meetingId) && panel.ask(fieldsOf(command));
    case 'askAdded':
      return isActive(command.meetingId) && panel.askAdded(command.meetingId, command.requestId, command.ok);
    // The panel is a page of the application, which has its words and colours already.
    default:
      return undefined;
  }
}

function turnMeetings({ context, conditions, calls, recordings }: HelperParts, on: boolean): void {
  if (on === conditions.isOn()) return;
  conditions.turn(on);
  if (on) return;
  calls.detector.forget();
  void context.enqueue(() => {
    recordings.keep();
    recordings.forgetRefusal();
    context.redraw();
    return recordings.end('meeting notes went off');
  });
}

function fieldsOf<Command extends HelperCommand>({ type: _type, ...fields }: Command): Omit<Command, 'type'> {
  return fields;
}
