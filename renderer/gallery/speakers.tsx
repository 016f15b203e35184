/*
 * Puts transcript, player, voice and activity components into states a working bridge would seldom
 * give: a page that won't load, a recording that won't come, a past with nothing in it. Every
 * specimen stands inside Refusing, whose bridge answers a few reads and throws for the rest.
 * People, turns and names are built once when the module loads and refer to each other by id, so a
 * change to one list can change what another specimen shows.
 */
import { type ReactNode, useState } from 'react';
import type { Person } from '../../main/library/people/person.ts';
import type { TranscriptTurn } from '../../main/library/transcript/transcript-turn.ts';
import { ApiProvider } from '../kit/api.tsx';
import { NONE, namesOf } from '../kit/sessions/session-names.ts';
import { useSessionAudio } from '../kit/sessions/use-session-audio.ts';
import { PlayerBar } from '../sessions/player/recording-player.tsx';
import { SessionTranscript } from '../sessions/transcript/session-transcript.tsx';
import { ActivityBody } from '../settings/activity/page/activity-body.tsx';
import { summarizeActivity } from '../settings/activity/statistics/summary.ts';
import { useStartOfToday } from '../settings/activity/statistics/use-activity.ts';
import { VoiceSection } from '../settings/noriva-ai/voice-section.tsx';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';
import styles from './speakers.module.css';

const LAYER = { phase1: true, phase2: true, phase3: true, phase4: true };
const FLAGS = {
  context_layer: true,
  context_layer_inference: true,
  context_layer_voice: true,
  context_layer_contacts: true,
};
/**
 * The place in the list becomes the id, and two ids have a part to play elsewhere: deleting the
 * voice of '1' is refused, and NAMES gives speaker 1 to '2'. Reordering the names moves those
 * parts to other people. Voice samples run 1, 2, 3.
 */
const PEOPLE = [words.person, words.title, words.longTitle].map(
  (displayName, place): Person => ({
    id: String(place),
    displayName,
    isSelf: false,
    blocked: false,
    emails: [],
    phones: [],
    voiceSamples: place + 1,
  }),
);

/**
 * The return type never lets it stand where a handler must give a value, as in the choice for id
 * '1' below.
 */
function refuse(): never {
  throw new Error('');
}

/** Reads what it is asked, and takes no change. */
const refusing = bridgeWith({
  'experiments.get': () => ({ meetingCapture: false, flags: FLAGS, announcements: [] }),
  'voice.settings': () => ({ notificationDetail: 'minimal' }),
  'voice.setMemoryEnabled': refuse,
  'voice.askLater': () => undefined,
  'voice.deletePersonVoiceData': (id) => (id === '1' ? refuse() : undefined),
  'people.labelSpeaker': refuse,
  'people.resolveSuggestion': refuse,
  'library.getTranscriptPage': refuse,
  'library.listTodos': () => [],
  'files.prepare': refuse,
  'cache.get': () => null,
});

/**
 * Authors go round Speaker 1, 2, 3, and every fourth turn from the first is the long one. Turn 39
 * starts at 39 × 20,000 = 780,000 ms, just inside the 800,000 that Player passes for the same
 * audio id.
 */
const TURNS = Array.from(
  { length: 40 },
  (_, place): TranscriptTurn => ({
    eventId: String(place),
    author: `Speaker ${1 + (place % 3)}`,
    text: place % 4 === 0 ? words.longTitle : words.sentence,
    offsetMs: place * 20_000,
    audioId: 'recording',
  }),
);
/**
 * Used twice: as an open suggestion in NAMES, and as a rejectable guess in the second specimen.
 */
const GUESS = { id: 'guess', speakerNo: 2, name: words.person, source: 'voice' };
/**
 * Covers three cases at once: speaker 1 is confirmed as person '2', speaker 2 has only a guess,
 * and speaker 3 has neither.
 */
const NAMES = namesOf(LAYER, PEOPLE, {
  identities: [
    { id: 'own', speakerNo: 1, personId: '2', displayName: '', status: 'confirmed', source: 'user' },
  ],
  suggestions: [GUESS],
});

function Refusing({ children }: { children: ReactNode }) {
  return (
    <ApiProvider api={refusing}>
      <div className={styles.wide}>{children}</div>
    </ApiProvider>
  );
}

/**
 * A component of its own, so that its hook runs below the provider in Refusing. Nothing is drawn
 * while the hook gives no audio.
 */
function Player() {
  const audio = useSessionAudio('recording', 800_000);
  return audio && <PlayerBar audio={audio} />;
}

function Activity() {
  const today = useStartOfToday();
  // Kept in state so that every render hands on the same empty map rather than a new one.
  const [stats] = useState(() => new Map());
  return <ActivityBody stats={stats} summary={summarizeActivity(stats, today)} today={today} />;
}

/**
 * The first transcript has a nextCursor, so there is more to ask for, and asking throws. The
 * second has two turns and no cursor, so only its guess matters.
 */
export const specimens: Specimens = {
  'A transcript that can’t be read to its end': () => (
    <Refusing>
      <div className={styles.pane}>
        <SessionTranscript
          sessionId="session"
          firstPage={{ turns: TURNS, nextCursor: '40', revision: '1' }}
          names={NAMES}
        />
      </div>
    </Refusing>
  ),
  'Guesses from when speakers were named': () => (
    <Refusing>
      <SessionTranscript
        sessionId="session"
        firstPage={{ turns: TURNS.slice(0, 2), revision: '1' }}
        names={{ ...NONE, rejectable: [GUESS] }}
      />
    </Refusing>
  ),
  'A recording that can’t be fetched': () => (
    <Refusing>
      <Player />
    </Refusing>
  ),
  'Voices that are known': () => (
    <Refusing>
      <VoiceSection layer={LAYER} people={PEOPLE} />
    </Refusing>
  ),
  'Nothing to look back on': () => (
    <Refusing>
      <Activity />
    </Refusing>
  ),
};
