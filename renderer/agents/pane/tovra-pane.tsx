import type { ComponentProps } from 'react';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { t } from '../../kit/translator.ts';
import { ConversationFrame } from '../column/conversation-frame.tsx';
import { usePaneViews } from '../column/use-pane-views.ts';
import { TovraChip } from '../top-bar/agent-chip.tsx';
import { TovraBody } from '../tovra/tovra-body.tsx';
import styles from './pane.module.css';
import type { AgentConversationViewProps } from './pane-inputs.ts';
import { PaneTray } from './pane-tray.tsx';
import { waysBack } from './rules/ways-back.ts';
import { usePaneName } from './use-pane-name.ts';

interface TovraPaneProps extends Omit<ComponentProps<typeof TovraBody>, 'tray'> {
  inputs: AgentConversationViewProps;
}

export function TovraPane({ inputs, conversation, onChanged }: TovraPaneProps) {
  const { sessionId, starting, threadFailure, onDelete } = inputs;
  const { title, isMain, onSetMain } = usePaneName(inputs, conversation);
  const views = usePaneViews(inputs);
  const remove = onDelete && (() => onDelete({ sessionId, title: conversation.title, running: false }));

  return (
    <ConversationFrame
      {...waysBack(inputs)}
      label={t('agent.tovra-conversation')}
      views={views}
      top={{ title, chip: <TovraChip />, stoppable: false, onSetMain, onDelete: remove }}
    >
      {starting ? (
        <div className={styles.empty}>
          {threadFailure ? (
            <ErrorNotice message={threadFailure.message} onRetry={threadFailure.retry} />
          ) : (
            <Skeleton kind="turns" label={t('agent.loading')} />
          )}
        </div>
      ) : (
        <TovraBody
          conversation={conversation}
          onChanged={onChanged}
          tray={<PaneTray inputs={inputs} isMain={isMain} />}
        />
      )}
    </ConversationFrame>
  );
}
