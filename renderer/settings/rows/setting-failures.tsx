import { t } from '../../kit/translator.ts';
import { Alert } from './section.tsx';

interface SettingFailuresProps {
  /** Of the newest write. */
  problem?: string;
  /** What the section shows, also where an older value still stands. */
  read: { message?: string; reload: () => void };
}

/** What went wrong with a setting of the account: below the rows that show it. */
export function SettingFailures({ problem, read }: SettingFailuresProps) {
  return (
    <>
      {problem && <Alert>{problem}</Alert>}
      {read.message !== undefined && <Alert onRetry={read.reload}>{t('settings.load-failed')}</Alert>}
    </>
  );
}
