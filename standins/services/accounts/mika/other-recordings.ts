/** Thoughts on the way, and recordings that did not go as planned. */
import type { Library } from '../library.ts';
import { namedId } from '../named-id.ts';
import { addRecording, addSilentRecording } from '../recordings.ts';

/**
 * Two recordings have a transcript and three have none. Those three stand for different ends:
 * nothing was said, the transcription failed, or it is still under way.
 */
export function addOtherRecordings(library: Library): void {
  const { workday, minutesAgo, now } = library.diary;

  // Only one person speaks, yet every paragraph repeats the name, because each line of a
  // transcript needs its speaker.
  addRecording(library, {
    name: 'idea on the ferry',
    title: 'Idea on the ferry',
    startedAt: workday(8, '18:40'),
    minutes: 3,
    gist: 'Let a harbour begin with a photo of its map instead of an empty table.',
    transcript: `
      Mika: Note to myself, I am on the ferry, so it is loud. When a new harbour begins, we show them an empty table, and they have to type in every berth.
      Mika: But every harbour has a map on the wall of the office. What if they take a photo of it, and we read the berths from the photo?
      Mika: It does not have to be right. It is much nicer to correct forty berths than to type them. Ask Elin what she thinks. And buy bread.`,
    notes: `New harbours begin with an empty table. They could begin with a **photo of the map** on their wall, and correct what was read from it.

- [ ] Ask Elin
- [x] Buy bread
`,
  });

  addRecording(library, {
    name: 'physio',
    title: 'Exercises from Dr. Weiss',
    startedAt: workday(11, '08:00'),
    minutes: 5,
    tags: ['Private'],
    gist: 'Three exercises for the shoulder, every second day, for six weeks.',
    transcript: `
      Weiss: I say it slowly, so that you have it at home. The first one is against the wall. Arms up, shoulders down, and ten times.
      Mika: Like this?
      Weiss: Lower. Yes. The second with the band, elbow at the body, and only until it pulls. It should never hurt.
      Mika: And the third one is the one that I hate.
      Weiss: The third one is the one that helps. On the floor, twelve times, and breathe. Every second day, for six weeks, and then you show me.`,
    notes: `1. Against the wall: arms up, shoulders down. 10 times.
2. With the band: elbow at the body, only until it pulls. 10 times.
3. On the floor, and breathe. 12 times.

Every second day, for six weeks.
`,
  });

  // Eleven minutes long with 0 milliseconds of speech: the recording exists, but there is nothing
  // to write down.
  addSilentRecording(
    library,
    { name: 'pocket', title: 'New recording', startedAt: workday(13, '12:20'), minutes: 11 },
    { detectedSpeechDurationMillis: 0 },
  );
  // Here status and reason belong together. The 96 minutes make the reason believable, so they
  // should stay long.
  addSilentRecording(
    library,
    {
      name: 'harbour fair',
      title: 'Panel at the harbour fair',
      startedAt: workday(18, '14:00'),
      minutes: 96,
    },
    { status: 'failed', failureReason: 'artifact_too_large' },
  );

  // Began 14 minutes ago and lasted 12, so it ended two minutes ago. The object is kept in a
  // constant because its name is needed again below.
  const justNow = { name: 'bank', title: 'Call with the bank', startedAt: minutesAgo(14), minutes: 12 };
  addSilentRecording(library, justNow, { status: 'submitted' });
  // The waiting entry finds its recording through the same namedId of the same name. It falls due
  // 20 seconds after the now of the diary, counted in milliseconds. push keeps entries that are
  // already in the list.
  library.records.transcriptions.push({
    sessionId: namedId(justNow.name),
    audioId: namedId(`audio of ${justNow.name}`),
    dueAt: now + 20_000,
  });
}
