/*
 * Takes the user through asking the other assistant and pasting what it says. Source and answer
 * live in the importing store, so they survive a failed sorting. Two kinds of message can appear:
 * an obstacle, worked out afresh from the current text and blocking the button, and a problem,
 * left by the last attempt and not blocking another. Continuing starts the sort, which moves the
 * store on to the review or back here.
 */
import { useState } from 'react';
import { MAX_MEMORY_TEXT } from '../../../../main/bridge/limits.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { SegmentedControl } from '../../../kit/controls/segmented-control.tsx';
import { TextArea } from '../../../kit/controls/text-area.tsx';
import { useStore } from '../../../kit/data/store.ts';
import { Spinner } from '../../../kit/feedback/spinner.tsx';
import { language, t } from '../../../kit/translator.ts';
import { Row, RowButton, WideRow } from '../../rows/row.tsx';
import { Alert, Rows, Section } from '../../rows/section.tsx';
import styles from './import.module.css';
import { assistantName, IMPORT_REQUEST, isImportRequest, SOURCES } from './import-answer.ts';
import type { Importing, ImportingState } from './importing.ts';

/** The user asks the other AI by themselves, and brings its answer. */
export function PasteStep({ importing }: { importing: Importing }) {
  const state = useStore(importing.state);
  const { source, answer, step, problem } = state;
  const name = assistantName(source);
  // Derived on each render and not stored, so it goes away as soon as the text is corrected.
  const obstacle = obstacleOf(state);
  const isSorting = step === 'sorting';
  return (
    <Section caption={t('memory.transfer.import-row')}>
      <SegmentedControl
        radio
        label={t('memory.transfer.import-from')}
        options={SOURCES}
        value={source}
        onChange={importing.choose}
      />
      <Rows>
        <Row
          title={t('memory.import.step-send')}
          detail={
            source === 'other' ? t('memory.import.send-other') : t('memory.import.send-named', { name })
          }
        >
          <CopyRequest />
        </Row>
        <WideRow title={t('memory.import.step-paste')}>
          <small className={styles.hint}>{t('memory.import.paste-hint')}</small>
          <TextArea
            label={t('memory.import.answer-label')}
            placeholder={t('memory.import.placeholder')}
            rows={6}
            disabled={isSorting}
            value={answer}
            onChange={(event) => importing.type(event.currentTarget.value)}
          />
        </WideRow>
      </Rows>
      {obstacle && <Alert>{obstacle}</Alert>}
      {problem && <Alert>{problem}</Alert>}
      <div className={styles.foot}>
        <Button
          kind="primary"
          size="small"
          disabled={answer.trim() === '' || obstacle !== undefined || isSorting}
          onClick={() => void importing.sort()}
        >
          {isSorting ? <Spinner label={t('memory.import.sorting')} /> : t('memory.import.continue')}
        </Button>
      </div>
    </Section>
  );
}

/** Why what was pasted can't be read. */
function obstacleOf({ answer, source }: Pick<ImportingState, 'answer' | 'source'>): string | undefined {
  // This comes before the length check, so a pasted request gets its own explanation however long
  // the text is. The opening is looked for anywhere, so an answer that quotes it is held back as
  // well.
  if (isImportRequest(answer)) return t('memory.import.is-request', { name: assistantName(source) });
  // The length is that of the text as pasted, with blanks at its ends. A text of exactly the limit
  // passes.
  if (answer.length > MAX_MEMORY_TEXT)
    return t('memory.import.too-long', { limit: MAX_MEMORY_TEXT.toLocaleString(language) });
  return undefined;
}

function CopyRequest() {
  // Nothing sets this back, so the button keeps saying that the request was copied until the step
  // is left.
  const [copied, setCopied] = useState(false);
  function copy() {
    // Writing to the clipboard can be refused. The label then stays as it was, and the button can
    // be pressed again.
    navigator.clipboard.writeText(IMPORT_REQUEST).then(
      () => setCopied(true),
      () => {},
    );
  }
  return (
    <RowButton onClick={copy}>
      {t(copied ? 'memory.import.request-copied' : 'memory.import.copy-request')}
    </RowButton>
  );
}
