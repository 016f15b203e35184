/*
 * Shows the microphone and, where it can be recorded, the choice of meeting audio. Both rows read
 * from one optimistic copy of the devices and write through the same change function, so a choice
 * shows before the core's notes confirm it. The automatic microphone is null in the data and a
 * word of its own only in the list of options.
 */
import type { DeviceChoice } from '../../../main/meetings/meeting-devices.ts';
import type { MeetingNotesState } from '../../../main/meetings/meeting-notes-state.ts';
import { useApi } from '../../kit/api.tsx';
import { useOptimisticProp } from '../../kit/data/use-optimistic.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { t } from '../../kit/translator.ts';
import { ChoiceRow } from '../rows/choice-row.tsx';
import { Note, Rows, Section } from '../rows/section.tsx';

/** Stands for no microphone of one's own choice. */
const AUTOMATIC = 'automatic';

/** What a meeting is recorded with. */
export function MeetingDevicesGroup({ notes }: { notes: MeetingNotesState }) {
  const { core } = useApi();
  // Falls back to the core's own devices while there is no optimistic value.
  const { shown: devices = notes.devices, mutate } = useOptimisticProp(notes.devices);
  const { microphone } = devices;
  const { appAudioUnavailable } = notes;

  // Takes just the field that changed. With a meetingAudio of 'app', change({ microphone: null })
  // sends a null microphone together with 'app', so the other setting isn't lost.
  function change(next: Partial<DeviceChoice>) {
    mutate({
      lane: 'meeting-devices',
      // Lays the change over the choice it is given, leaving the field that wasn't touched.
      change: (choice) => ({ ...choice, ...next }),
      // The core takes the whole choice: both as they are shown.
      send: () => core.setMeetingDevices({ ...devices, ...next }),
      failed: '',
    });
  }

  // Where application audio is unavailable, its row is hidden and a second sentence is added to
  // this note.
  const note = t('settings.meetings.devices.note');
  return (
    <Section caption={t('settings.meetings.devices.title')}>
      <Rows>
        <ChoiceRow
          title={t('settings.meetings.devices.microphone')}
          detail={microphone === null ? t('settings.meetings.devices.microphone-detail') : undefined}
          value={microphone ?? AUTOMATIC}
          options={microphoneOptions(notes, microphone)}
          onChoose={(value) => change({ microphone: value === AUTOMATIC ? null : value })}
        />
        {!appAudioUnavailable && (
          <ChoiceRow
            title={t('settings.meetings.devices.meeting-audio')}
            detail={t('settings.meetings.devices.meeting-audio-detail')}
            value={devices.meetingAudio}
            options={[
              { value: 'all', label: onThis(t('settings.meetings.devices.all-sound')) },
              { value: 'app', label: t('settings.meetings.devices.app-only') },
            ]}
            onChoose={(meetingAudio) => change({ meetingAudio })}
          />
        )}
      </Rows>
      <Note>{appAudioUnavailable ? `${note} ${t('settings.meetings.devices.note-windows')}` : note}</Note>
    </Section>
  );
}

/** A picked microphone stays picked while it isn't connected. */
function microphoneOptions({ inputs }: MeetingNotesState, picked: string | null) {
  // The uid is the value, so two microphones of the same name stay apart.
  const connected = inputs.map(({ uid, name }) => ({ value: uid, label: name }));
  // With 'a' picked and only 'b' connected, an option for 'a' is added at the end, labelled as
  // disconnected, so the current value still has an entry. Null is never missing, as the automatic
  // option stands for it.
  const isMissing = picked !== null && !inputs.some(({ uid }) => uid === picked);
  return [
    { value: AUTOMATIC, label: t('settings.meetings.devices.automatic') },
    ...connected,
    ...(isMissing ? [{ value: picked, label: t('settings.meetings.devices.disconnected') }] : []),
  ];
}
