import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { Person } from '../../../main/library/people/person.ts';
import type { SpeakerEntry } from '../../../main/library/people/speakers.ts';
import type { SetLocked } from '../../kit/layers/popover.tsx';
import { t } from '../../kit/translator.ts';
import type { Line } from '../transcript/lines.ts';
import { VoiceConsentCard } from '../voice/voice-consent-card.tsx';
import { GuessBlock } from './guess-block.tsx';
import { PeopleList } from './people-list.tsx';
import { QuotedLine } from './quoted-line.tsx';
import { ReachPanel } from './reach-panel.tsx';
import { type SheetTools, SheetToolsContext } from './use-naming.ts';
import styles from './who-sheet.module.css';

interface WhoSheetProps {
  speakerNos: readonly number[];
  /** The line that it was opened from, if it wasn't a speaker. */
  line?: Line;
  entry: SpeakerEntry;
  close: () => void;
  setLocked: SetLocked;
}

/** Asks who a speaker is, or who said a line. */
export function WhoSheet(props: WhoSheetProps) {
  const tools = useContext(SheetToolsContext);
  return tools ? <OpenSheet {...props} tools={tools} /> : null;
}

function OpenSheet({
  speakerNos,
  line,
  entry,
  close,
  setLocked,
  tools,
}: WhoSheetProps & { tools: SheetTools }) {
  const { names, audio, opened } = tools;
  const [subject] = useState(() => tools.subjectOf(speakerNos, line));
  const [openedFrom] = useState(line);
  const [reach, setReach] = useState<Person>();
  const choosing = useRef(false);
  const { eventId, guess } = subject;

  useEffect(() => opened(openedFrom), [opened, openedFrom]);
  // Before the next key or press could close it.
  useLayoutEffect(() => {
    setLocked(reach !== undefined, reach && t('speakers.reach-label'));
  }, [reach, setLocked]);

  /** Somebody who can't be had isn't chosen: the sheet stays as it was. */
  async function choose(find: () => Promise<Person>) {
    if (choosing.current) return;
    choosing.current = true;
    const person = await find().catch(() => undefined);
    choosing.current = false;
    if (!person) return;
    if (eventId !== undefined && person.id !== subject.person?.id && subject.fromCount > 1)
      return setReach(person);
    close();
    if (eventId === undefined) tools.nameSpeaker(subject, person, entry);
    else if (person.id !== subject.person?.id) tools.moveLine(eventId, person);
  }

  if (reach) return <ReachPanel subject={subject} person={reach} entry={entry} tools={tools} close={close} />;
  return (
    <div className={styles.sheet}>
      <h3 className={styles.title}>{subject.title}</h3>
      {eventId === undefined && <VoiceConsentCard />}
      {subject.quote && <QuotedLine turn={subject.quote} audio={audio} />}
      {guess && (
        <GuessBlock
          guess={guess}
          isShown={names.shows(guess)}
          onAnswer={(answer) => {
            close();
            tools.answerGuess(guess, answer);
          }}
        />
      )}
      <PeopleList
        people={names.people}
        onSelf={() => choose(tools.selfPerson)}
        onPerson={(person) => choose(async () => person)}
        onNew={(name) => choose(() => tools.createPerson(name))}
      />
    </div>
  );
}
