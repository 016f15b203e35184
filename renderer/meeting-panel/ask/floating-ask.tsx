/*
 * Chooses what floats at the foot by the stage of Ask: a chip when idle, a field, or the answer
 * card. The stage comes from the ask store and the place in the transcript from the reader, so
 * nothing is kept here. The button to the newest line stands beside the chip and the field, but
 * not beside the card.
 */
import { useStore } from '../../kit/data/store.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../bridge.ts';
import type { MeetingShown } from '../panel-page.ts';
import { missedMinutes } from '../transcript/missed-lines.ts';
import type { Reader } from '../transcript/reader.ts';
import { useNewLines, useTab, useView } from '../transcript/use-reader.ts';
import { AnswerCard } from './answer-card.tsx';
import styles from './floating-ask.module.css';
import { QuestionField } from './question-field.tsx';

/** At the foot of the transcript, and of the notes while it is open. The newest line stays in sight above it. */
export function FloatingAsk({ ask, reader }: MeetingShown) {
  const { stage, card } = useStore(ask.shown);
  const tab = useTab(reader);
  // The notes hide only the idle chip; a field or card that is already open stays.
  if (stage === 'idle' && tab === 'notes') return null;

  return (
    <div className={styles.floating} data-stage={stage}>
      {card && <AnswerCard ask={ask} card={card} />}
      {stage === 'field' && <QuestionField ask={ask} beside={<ToLatest reader={reader} />} />}
      {stage === 'idle' && (
        <div className={styles.row}>
          <AskChip ask={ask} reader={reader} />
          <ToLatest reader={reader} />
        </div>
      )}
    </div>
  );
}

function AskChip({ ask, reader }: Omit<MeetingShown, 'meetingId'>) {
  const { missed } = useView(reader);
  const count = missed && missedMinutes(missed);
  const text = t(missed ? 'meeting-helper.what-did-i-miss' : 'meeting-helper.ask-noriva');

  function askWhatWasMissed(): void {
    reader.caughtUp();
    // text was fixed when the chip was drawn, so the question matches its words even after
    // caughtUp. Asking from idle skips the field, and files left from a dropped field go along.
    ask.askQuestion(text);
  }

  return (
    <button type="button" className={styles.chip} onClick={missed ? askWhatWasMissed : ask.openField}>
      <Icon name="noriva" />
      {text}
      {count && <span className={styles.aside}> {t('meeting-helper.missed-minutes', { count })}</span>}
    </button>
  );
}

function ToLatest({ reader }: { reader: Reader }) {
  const { tab, seenAbove, missed } = useView(reader);
  const count = useNewLines(seenAbove);
  // Either of the two brings the button; the number is added only above zero, so the arrow can
  // stand alone.
  if (tab === 'notes' || (!seenAbove && !missed)) return null;
  const label = t('live-meeting.to-latest');
  return (
    <button
      type="button"
      className={styles.toLatest}
      aria-label={label}
      title={label}
      onClick={reader.toNewest}
    >
      <Icon name="arrowDown" />
      {count > 0 && <span>{t('meeting-helper.new-lines', { count })}</span>}
    </button>
  );
}
