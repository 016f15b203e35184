import { useEffect, useRef, useState } from 'react';
import type { Person } from '../../../main/library/people/person.ts';
import type { SpeakerEntry } from '../../../main/library/people/speakers.ts';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import { reachWords } from './reach-words.ts';
import type { SheetTools } from './use-naming.ts';
import styles from './who-sheet.module.css';
import type { WhoSubject } from './who-subject.ts';

interface ReachPanelProps {
  subject: WhoSubject;
  /** To whom the lines go. */
  person: Person;
  entry: SpeakerEntry;
  tools: SheetTools;
  close: () => void;
}

/** How many lines somebody gets who said one that counted as another's. */
export function ReachPanel({ subject, person, entry, tools, close }: ReachPanelProps) {
  const [running, setRunning] = useState(false);
  const first = useRef<HTMLButtonElement>(null);
  useEffect(() => first.current?.focus({ preventScroll: true }), []);
  const { title, subtitle, justThis, pick, all } = reachWords(subject, person);

  /** Carries out the answer. While it can't be done the question stays open. */
  async function run(work: () => Promise<boolean>, then?: () => void) {
    setRunning(true);
    const done = await work();
    setRunning(false);
    if (!done) return;
    close();
    then?.();
  }

  const moveLine = () => tools.moveLine(subject.eventId ?? '', person);
  const options = [
    { ...justThis, onClick: () => run(moveLine) },
    { ...pick, onClick: () => run(moveLine, () => tools.pickLines(subject, person)) },
    { ...all, onClick: () => run(() => tools.nameSpeaker(subject, person, entry)) },
  ];
  return (
    <div className={styles.sheet}>
      <header>
        <h3 className={styles.title}>{title}</h3>
        <p className={styles.subtitle}>{subtitle}</p>
      </header>
      <div className={styles.reach}>
        {options.map((option, place) => (
          <button
            key={option.title}
            ref={place === 0 ? first : undefined}
            type="button"
            disabled={running}
            onClick={option.onClick}
          >
            <strong>{option.title}</strong>
            <span className={styles.hint}>{option.hint}</span>
          </button>
        ))}
      </div>
      <div className={styles.answers}>
        <Button size="small" disabled={running} onClick={close}>
          {t('speakers.reach-cancel')}
        </Button>
      </div>
    </div>
  );
}
