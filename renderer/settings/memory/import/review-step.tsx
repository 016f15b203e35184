/*
 * Shows what sorting found, lets the user choose from it, and afterwards reports what was refused.
 * Facts are ticked one by one, while rules and words are each taken or left as a whole. The
 * choices are written straight to the importing store, where adding reads them. If adding fails,
 * the review stays with the problem shown, and the same button carries on with what hasn't landed.
 */
import { memo, type ReactNode } from 'react';
import { INSTRUCTIONS_MAX_LENGTH } from '../../../../main/library/settings/account-settings.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { useStore } from '../../../kit/data/store.ts';
import { t } from '../../../kit/translator.ts';
import { Row } from '../../rows/row.tsx';
import { Alert, Note, Rows, Section } from '../../rows/section.tsx';
import styles from './import.module.css';
import { assistantName } from './import-answer.ts';
import type { Importing } from './importing.ts';

/** What was found in the answer. Nothing of it is added before the user says so. */
export function ReviewStep({ importing }: { importing: Importing }) {
  const { source, review, unticked, withRules, withWords, problem, adding } = useStore(importing.state);
  // The review is missing until a sorting has succeeded. The check also lets the lines below read
  // its lists without further tests.
  if (!review) return null;
  const { about, instructions, vocabulary, skippedDuplicates, skippedOther, cutOff } = review;
  // Counts what was found, not what is ticked: two facts, one rule and no words give 3 even with
  // all of them unticked. The button therefore stays, and adding nothing leads straight to the
  // last step.
  const count = about.length + instructions.length + vocabulary.length;
  return (
    <>
      <Section label={t('memory.import.review')} caption={t('memory.import.review-found', { count })}>
        {cutOff && <Note>{t('memory.import.cut-off', { name: assistantName(source) })}</Note>}
        {count === 0 && (
          <Rows>
            <Row title={t('memory.import.nothing-new')} detail={t('memory.import.nothing-new-detail')} />
          </Rows>
        )}
      </Section>
      {about.length > 0 && (
        <Section caption={t('memory.import.about', { count: about.length })}>
          <Rows>
            {keyed(about).map(({ key, text }) => (
              <TickRow key={key} text={text} checked={!unticked.has(text)} onChange={importing.tick} />
            ))}
          </Rows>
        </Section>
      )}
      {instructions.length > 0 && (
        <Found caption={t('memory.import.instructions', { count: instructions.length })} texts={instructions}>
          <TickRow
            text={t('memory.import.instructions-switch')}
            checked={withRules}
            onChange={importing.takeRules}
          />
        </Found>
      )}
      {vocabulary.length > 0 && (
        <Found caption={t('memory.import.vocabulary', { count: vocabulary.length })} texts={vocabulary}>
          <TickRow
            text={t('memory.import.vocabulary-switch')}
            checked={withWords}
            onChange={importing.takeWords}
          />
        </Found>
      )}
      <Section>
        {skippedDuplicates + skippedOther > 0 && (
          <Note>{t('memory.import.skipped', { duplicates: skippedDuplicates, other: skippedOther })}</Note>
        )}
        {problem && <Alert>{problem}</Alert>}
        {count > 0 && (
          <div className={styles.foot}>
            <Button kind="primary" size="small" disabled={adding} onClick={() => void importing.add()}>
              {t('memory.import.add-other')}
            </Button>
          </div>
        )}
      </Section>
    </>
  );
}

/**
 * Reads the totals over all attempts, so something refused in an earlier, failed attempt is still
 * reported here.
 */
export function DoneStep({ importing, onDone }: { importing: Importing; onDone: () => void }) {
  const { refusedWords, leftRules } = useStore(importing.state).landed;
  // This is false when no word was refused, and the filter below drops it, so the status has no
  // stray blank or word at its end.
  const refused = refusedWords > 0 && t('memory.import.vocabulary-skipped', { skipped: refusedWords });
  return (
    <>
      <p role="status">{[t('memory.import.added'), refused].filter(Boolean).join(' ')}</p>
      {leftRules.length > 0 && (
        <Found
          caption={t('memory.import.instructions-skipped', { limit: String(INSTRUCTIONS_MAX_LENGTH) })}
          texts={leftRules}
        />
      )}
      <div className={styles.foot}>
        <Button kind="primary" size="small" onClick={onDone}>
          {t('settings.done')}
        </Button>
      </div>
    </>
  );
}

interface FoundProps {
  caption: string;
  texts: readonly string[];
  /** Whether they are taken over, all together. */
  children?: ReactNode;
}

/**
 * Lists texts that can't be chosen one by one. In the review a single tick row follows them as the
 * child; in the final report there is none.
 */
function Found({ caption, texts, children }: FoundProps) {
  return (
    <Section caption={caption}>
      <Rows>
        {keyed(texts).map(({ key, text }) => (
          <p key={key} className={styles.found}>
            {text}
          </p>
        ))}
        {children}
      </Rows>
    </Section>
  );
}

interface TickRowProps {
  text: string;
  checked: boolean;
  /**
   * The text comes second so that the store's own functions can be passed as they are. They keep
   * their identity between renders, which lets memo skip the rows that didn't change; an inline
   * function per row would undo that. The handlers for rules and words ignore the text.
   */
  onChange: (checked: boolean, text: string) => void;
}

/** One thing to remember or not. There may be thousands, of which a click changes one. */
const TickRow = memo(function TickRow({ text, checked, onChange }: TickRowProps) {
  return (
    <label className={styles.tick}>
      <input
        type="checkbox"
        checked={checked}
        onChange={(event) => onChange(event.currentTarget.checked, text)}
      />
      <span>{text}</span>
    </label>
  );
});

/** The same text may be found twice. */
function keyed(texts: readonly string[]): { key: string; text: string }[] {
  // Two finds of "Sails" get the keys "0 Sails" and "1 Sails", so React can tell them apart. Their
  // ticks are still kept by text, so changing one changes both.
  return texts.map((text, place) => ({ key: `${place} ${text}`, text }));
}
