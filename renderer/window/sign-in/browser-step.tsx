import { useState } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { t } from '../../kit/translator.ts';
import { Step } from '../stage/step.tsx';
import styles from './browser-step.module.css';

interface BrowserStepProps {
  /** The page to open by hand, where no browser opened. */
  link?: string;
  onCancel: () => void;
}

export function BrowserStep({ link, onCancel }: BrowserStepProps) {
  return (
    <Step
      title={link ? t('sign-in.open-page') : t('sign-in.browser')}
      note={link && t('sign-in.browser-unavailable')}
    >
      {!link && <Spinner label={t('common.loading')} />}
      <div className={styles.choices}>
        {link && <CopyLink link={link} />}
        <Button onClick={onCancel}>{t('common.cancel')}</Button>
      </div>
    </Step>
  );
}

function CopyLink({ link }: { link: string }) {
  const [copied, setCopied] = useState(false);
  const copy = () =>
    navigator.clipboard.writeText(link).then(
      () => setCopied(true),
      () => {},
    );
  return (
    <Button kind="primary" onClick={copy}>
      {copied ? t('sign-in.copied') : t('sign-in.copy-link')}
    </Button>
  );
}
