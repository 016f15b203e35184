import { type ReactNode, useState } from 'react';
import { instantOf } from '../../../main/base/values/instants.ts';
import type { BackgroundEnd, BackgroundTask } from '../../../main/conversation/threads/agent-info.ts';
import { type ConversationAgent, providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { Button } from '../../kit/controls/button.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { formatRunTime, formatUntil } from '../../kit/formats/time.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { useExpiring } from '../../kit/page/use-expiring.ts';
import { t } from '../../kit/translator.ts';
import styles from './background.module.css';
import { type BackgroundRecord, endWords } from './background-record.ts';

/** How long a task reads as stopping while its computer says nothing new. */
const STOP_ASKED_MS = 15_000;

interface RunningRowProps {
  task: BackgroundTask;
  background: BackgroundRecord;
  now: number;
}

export function RunningRow({ task, background: { provider, offline, onStop }, now }: RunningRowProps) {
  const { stopping, failure, stop } = useStop(task, onStop);

  function words() {
    if (failure) return <span role="alert">{failure}</span>;
    if (offline !== undefined) return t('agent.device-offline', { device: offline });
    if (stopping) return t('agent.turn.stopping');
    if (task.state === 'unconfirmed')
      return <span className={styles.danger}>{t('agent.background.unconfirmed')}</span>;
    return `${kindWords(task)} · ${formatRunTime(now - (instantOf(task.startedAt) ?? now))}`;
  }

  return (
    <TaskRow task={task} provider={provider} words={words()}>
      {offline === undefined && !stopping && (
        <Button size="small" onClick={stop}>
          {t('agent.stop')}
        </Button>
      )}
    </TaskRow>
  );
}

export function EndedRow({ end, provider }: { end: BackgroundEnd; provider: ConversationAgent }) {
  const endedAt = instantOf(end.endedAt);
  const words = (
    <>
      {kindWords(end)}
      <span className={end.outcome === 'failed' ? styles.danger : undefined}>
        {` · ${endWords(end, providerName(provider))}`}
        {endedAt !== undefined && ` · ${formatUntil(endedAt)}`}
      </span>
    </>
  );
  return <TaskRow task={end} provider={provider} words={words} />;
}

function useStop({ taskId, state }: BackgroundTask, onStop: BackgroundRecord['onStop']) {
  const [asked, setAsked] = useExpiring<BackgroundTask['state']>(STOP_ASKED_MS);
  const [failure, setFailure] = useState<string>();

  async function stop() {
    setFailure(undefined);
    setAsked(state);
    try {
      if (!(await onStop(taskId))) setAsked();
    } catch (error) {
      setAsked();
      setFailure(failureText(error));
    }
  }

  return { stopping: state === 'stopping' || asked === state, failure, stop };
}

interface TaskRowProps {
  task: Pick<BackgroundTask, 'kind' | 'label'>;
  provider: ConversationAgent;
  words: ReactNode;
  children?: ReactNode;
}

function TaskRow({ task: { kind, label }, provider, words, children }: TaskRowProps) {
  return (
    <li className={styles.row}>
      <span className={styles.kind}>
        <KindMark kind={kind} provider={provider} />
      </span>
      <span className={styles.words}>
        <b className={styles.cut} title={label}>
          {label}
        </b>
        <span>{words}</span>
      </span>
      {children}
    </li>
  );
}

function KindMark({ kind, provider }: { kind: BackgroundTask['kind']; provider: ConversationAgent }) {
  if (kind === 'subagent') return <AgentMark provider={provider} size="xs" />;
  return <Icon name={kind === 'monitor' ? 'eye' : 'terminal'} />;
}

function kindWords({ kind }: Pick<BackgroundTask, 'kind'>): string {
  return t(`agent.background.kind.${kind}`);
}
