import { useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import styles from './agent-login.module.css';
import { type InstallCommand, installCommandOf } from './install.ts';

/** For an agent that is installed from a terminal. `guide` is the address of its maker's instructions. */
export function InstallStep({ command, guide }: { command: InstallCommand; guide: string }) {
  const { app } = useApi();
  const [copied, setCopied] = useState(false);
  const line = installCommandOf(command);

  function copy() {
    navigator.clipboard.writeText(line).then(
      () => setCopied(true),
      () => {},
    );
  }

  return (
    <div className={styles.login}>
      <Button size="small" onClick={copy}>
        {t(copied ? 'agents.command-copied' : 'agents.copy-command')}
      </Button>
      <code className={styles.command}>{line}</code>
      <p className={styles.note}>
        {t('agents.install-paste')}{' '}
        <Button kind="link" size="small" onClick={() => void app.openExternal(guide).catch(() => {})}>
          {t('agents.install-guide', { vendor: command.vendor })}
        </Button>
      </p>
    </div>
  );
}
