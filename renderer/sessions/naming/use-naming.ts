import { createContext, useMemo, useState } from 'react';
import type { Person } from '../../../main/library/people/person.ts';
import type { SpeakerEntry, SpeakerSuggestion } from '../../../main/library/people/speakers.ts';
import { useApi } from '../../kit/api.tsx';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import type { SessionNames } from '../../kit/sessions/session-names.ts';
import type { SessionAudio } from '../../kit/sessions/use-session-audio.ts';
import { t } from '../../kit/translator.ts';
import type { Line } from '../transcript/lines.ts';
import { type LinePick, leftAfter, undoOf, withToggled } from './line-pick.ts';
import { type Attempts, useAttempts } from './use-attempts.ts';
import { subjectOf, type WhoSubject } from './who-subject.ts';

interface NamingOptions {
  sessionId: string;
  names: SessionNames;
  lines: readonly Line[];
  audio?: SessionAudio;
  /** All speakers are to show again. */
  onShowAll: () => void;
}

/** What a naming sheet works with. */
export interface SheetTools {
  names: SessionNames;
  audio?: SessionAudio;
  subjectOf: (speakerNos: readonly number[], line?: Line) => WhoSubject;
  selfPerson: () => Promise<Person>;
  createPerson: (name: string) => Promise<Person>;
  nameSpeaker: (subject: WhoSubject, person: Person, entry: SpeakerEntry) => Promise<boolean>;
  /** Answers whether the line has another speaker now. */
  moveLine: (eventId: string, person: Person) => Promise<boolean>;
  pickLines: (subject: WhoSubject, person: Person) => void;
  answerGuess: (guess: SpeakerSuggestion, answer: 'confirm' | 'reject') => void;
  /** Answers what to do once the sheet is gone. */
  opened: (line?: Line) => () => void;
}

/** A naming sheet that is open. */
export interface OpenSheet {
  /** The key of the line that it was opened from, if it wasn't a speaker. */
  line?: string;
}

export const SheetToolsContext = createContext<SheetTools | undefined>(undefined);

export interface Naming {
  attempts: Attempts;
  tools: SheetTools;
  sheet?: OpenSheet;
  /** The event id of a line that was just moved, and stays in sight with its sheet. */
  held?: string;
  pick?: LinePick;
  toggleLine: (line: Line) => void;
  finishPick: () => void;
  endPick: () => void;
}

/** Who spoke, as the user settles it in a transcript: for a speaker, for one line, or for lines picked by hand. */
export function useNaming({ sessionId, names, lines, audio, onShowAll }: NamingOptions): Naming {
  const { people, auth } = useApi();
  const attempts = useAttempts();
  const { attempt, offerUndo } = attempts;
  const [sheet, setSheet] = useState<OpenSheet>();
  const [held, setHeld] = useState<string>();
  const [pick, setPick] = useState<LinePick>();

  const actions = useStableActions({
    subjectOf: (speakerNos: readonly number[], line?: Line) => subjectOf(speakerNos, line, lines, names),

    async selfPerson() {
      const known = names.people.find(({ isSelf }) => isSelf);
      if (known) return known;
      const state = await auth.getState();
      return people.ensureSelf(state.status === 'signed_in' ? state.account?.name : undefined);
    },
    createPerson: (name: string) => people.create(name),

    async nameSpeaker({ speaker, fromCount }: WhoSubject, person: Person, entry: SpeakerEntry) {
      const label = await attempt(() => people.labelSpeaker(sessionId, speaker, person.id, entry));
      if (label === undefined) return false;
      const words = { number: speaker, name: person.displayName, count: fromCount };
      offerUndo(person.isSelf ? t('speakers.saved-self', words) : t('speakers.saved', words), () =>
        people.undoLabel(sessionId, label),
      );
      return true;
    },

    async moveLine(eventId: string, person: Person) {
      const change = { eventIds: [eventId], personId: person.id };
      const moved = await attempt(() => people.setLineSpeakers(sessionId, change));
      if (moved?.speakerNo === undefined || moved.speakerNo === null) return false;
      setHeld(eventId);
      return true;
    },

    pickLines({ speaker, eventId }: WhoSubject, person: Person) {
      if (eventId === undefined) return;
      onShowAll();
      setPick({ person, fromSpeaker: speaker, movedId: eventId, picked: new Map() });
    },

    answerGuess({ id }: SpeakerSuggestion, answer: 'confirm' | 'reject') {
      attempt(() => people.resolveSuggestion(sessionId, id, answer));
    },

    opened(line?: Line) {
      const opened = { line: line?.key };
      setSheet(opened);
      return () => {
        setSheet((now) => (now === opened ? undefined : now));
        setHeld(undefined);
      };
    },
    toggleLine: (line: Line) => setPick((now) => now && withToggled(now, line)),
  });

  async function finishPick() {
    if (!pick || pick.picked.size === 0) return setPick(undefined);
    const { person, picked } = pick;
    const change = { eventIds: [...picked.keys()], personId: person.id };
    const moved = await attempt(() => people.setLineSpeakers(sessionId, change));
    if (!moved) return;
    setPick((now) => leftAfter(pick, now));
    onShowAll();
    const words = { name: person.displayName, count: picked.size };
    offerUndo(person.isSelf ? t('speakers.moved-self', words) : t('speakers.moved', words), () =>
      people.setLineSpeakers(sessionId, { lines: undoOf(pick) }),
    );
  }

  const { toggleLine, ...sheetActions } = actions;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the actions are always the same
  const tools = useMemo(() => ({ names, audio, ...sheetActions }), [names, audio, actions]);
  return { attempts, tools, sheet, held, pick, toggleLine, finishPick, endPick: () => setPick(undefined) };
}
