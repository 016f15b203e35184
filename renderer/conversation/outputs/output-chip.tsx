/*
 * Draws one output as a button with its icon, its name and a line about its state. The status is
 * worked out once from the output and its info, then sets the style, the spinner and the wording.
 */
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import type { OutputInfo } from '../../../main/files/output-info.ts';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { outputIcon, outputMeta, outputStateLine, outputStatus } from './output-words.ts';
import styles from './outputs.module.css';

export interface OutputChipProps {
  output: AgentOutput;
  info?: OutputInfo;
  onOpen: () => void;
}

export function OutputChip({ output, info, onOpen }: OutputChipProps) {
  const status = outputStatus(output, info);
  // The line falls back to `outputMeta` when the status has no words of its own. The extra
  // `info.line` needs an "ok" status and a file that is here as "local".
  return (
    <button type="button" className={styles.chip} data-status={status} title={output.name} onClick={onOpen}>
      <Icon name={outputIcon(output)} />
      <span className={styles.words}>
        <span className={styles.name}>{output.name}</span>
        <span className={styles.meta}>
          {status === 'uploading' && <Spinner />}
          {outputStateLine(output, status, 'chip') ?? outputMeta(output, info)}
        </span>
        {status === 'ok' && info?.here === 'local' && info.line && (
          <em className={styles.meta}>{info.line}</em>
        )}
      </span>
    </button>
  );
}
