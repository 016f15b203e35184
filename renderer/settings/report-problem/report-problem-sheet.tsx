import { type FormEvent, useEffect, useRef, useState } from 'react';
import { REPORT_MAX_LENGTH } from '../../../main/shell/sharing/problem-report.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { TextArea, writeOn } from '../../kit/controls/text-area.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { FormSheet } from '../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';
import styles from './report-problem-sheet.module.css';

interface ReportProblemSheetProps {
  /** The window as it was when the form was asked for, where a picture could be taken. */
  screenshot: string | null;
  message: string;
  onMessage: (message: string) => void;
  onSent: () => void;
  onClose: () => void;
}

export function ReportProblemSheet(props: ReportProblemSheetProps) {
  const { message, onMessage, onSent, onClose } = props;
  const { reportProblem } = useApi();
  const [screenshot, setScreenshot] = useState(props.screenshot);
  const [progress, setProgress] = useState<'writing' | 'sending' | 'failed' | 'sent'>('writing');

  const sending = progress === 'sending';
  const sendable = !sending && message.trim() !== '';

  async function send(event: FormEvent) {
    event.preventDefault();
    if (!sendable) return;
    setProgress('sending');
    try {
      await reportProblem.send({ message, screenshot });
      onSent();
      setProgress('sent');
    } catch {
      setProgress('failed');
    }
  }

  if (progress === 'sent') return <Sent onClose={onClose} />;
  return (
    <FormSheet title={t('report.title')} close={() => !sending && onClose()}>
      <form className={styles.form} onSubmit={send}>
        <TextArea
          ref={writeOn}
          label={t('report.label')}
          rows={4}
          maxLength={REPORT_MAX_LENGTH}
          value={message}
          disabled={sending}
          onChange={(event) => onMessage(event.currentTarget.value)}
        />
        {screenshot && (
          <div className={styles.screenshot}>
            <img src={screenshot} alt="" draggable={false} />
            <span>{t('report.screenshot')}</span>
            <IconButton
              small
              icon="close"
              label={t('report.remove-screenshot')}
              disabled={sending}
              onClick={() => setScreenshot(null)}
            />
          </div>
        )}
        <p className={styles.note}>{t(screenshot ? 'report.note' : 'report.note-no-screenshot')}</p>
        {progress === 'failed' && <InlineError>{t('report.failed')}</InlineError>}
        <SheetButtons>
          <Button onClick={onClose} disabled={sending}>
            {t('common.cancel')}
          </Button>
          <Button kind="primary" type="submit" disabled={!sendable}>
            {t('report.send')}
          </Button>
        </SheetButtons>
      </form>
    </FormSheet>
  );
}

function Sent({ onClose }: { onClose: () => void }) {
  const done = useRef<HTMLButtonElement>(null);
  useEffect(() => done.current?.focus(), []);
  return (
    <FormSheet title={t('report.sent')} subtitle={t('report.sent-body')} close={onClose}>
      <SheetButtons>
        <Button ref={done} kind="primary" onClick={onClose}>
          {t('report.done')}
        </Button>
      </SheetButtons>
    </FormSheet>
  );
}
