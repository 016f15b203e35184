/*
 * Draws the card of one request: the question in the head, the wait, answer or failure in the
 * middle, and the pasted files, the notes button and a follow-up input at the foot. It keeps no
 * state: presses go to the ask object, which puts a new card in its store to be drawn. A retry
 * keeps the requestId, and so the same scrolling element, which is keyed by it; a follow-up has a
 * new id and begins with a fresh element.
 */
import { Button } from '../../kit/controls/button.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../bridge.ts';
import { Disc } from '../controls/disc.tsx';
import { SmallButton } from '../controls/small-button.tsx';
import styles from './answer-card.module.css';
import { AnswerText } from './answer-text.tsx';
import { FileStrip } from './file-strip.tsx';
import type { AskCard, PanelAsk } from './panel-ask.ts';
import { QuestionInput } from './question-input.tsx';

export function AnswerCard({ ask, card }: { ask: PanelAsk; card: AskCard }) {
  const { requestId, question, text, status, error, notes } = card;
  // notes goes from not to adding to added, and the button can be pressed only at not under a
  // finished answer. A failed adding puts not back, so it can be pressed again.
  const isAdded = notes === 'added';

  return (
    <article className={styles.card} aria-label={t('meeting-helper.ask-noriva')}>
      <div className={styles.head}>
        <Icon name="noriva" />
        <h2 title={question}>{question}</h2>
        <Disc icon="expand" size={22} label={t('meeting-helper.ask-open')} onClick={ask.openBeside} />
        <Disc icon="close" size={22} label={t('meeting-helper.ask-close')} onClick={ask.closeAsk} />
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls */}
      <div key={requestId} className={styles.answer} tabIndex={0} data-no-drag>
        {status === 'thinking' && (
          <div className={styles.thinking} role="progressbar" aria-label={t('ui.loading')} />
        )}
        {(status === 'streaming' || status === 'done') && <AnswerText answer={text} />}
        {status === 'failed' && (
          <div className={styles.failure}>
            <p role="alert">{error}</p>
            <SmallButton text="meeting-helper.try-again" does={ask.retry} />
          </div>
        )}
      </div>
      <FileStrip files={ask.files} />
      <div className={styles.foot} data-notes={notes}>
        <Button size="small" disabled={status !== 'done' || notes !== 'not'} onClick={ask.addToNotes}>
          <Icon name={isAdded ? 'check' : 'notes'} />
          {t(isAdded ? 'meeting-helper.added' : 'meeting-helper.add-to-notes')}
        </Button>
        <QuestionInput ask={ask} placeholder={t('meeting-helper.ask-follow-up')} />
      </div>
    </article>
  );
}
