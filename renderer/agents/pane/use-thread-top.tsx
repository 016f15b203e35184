import { useEffect, useRef } from 'react';
import { isAcpProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { moveWholeDraft } from '../../composer/draft/move-whole-draft.ts';
import { readStrip } from '../../composer/draft/strip-store.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import { canChange, changeChoices } from '../../work/plans/rules/step-agents.ts';
import { endedStep } from '../../work/tray/rules/tray-entries.ts';
import { ToolsChip } from '../tools/tools-chip.tsx';
import { AgentChip } from '../top-bar/agent-chip.tsx';
import { FolderMenu } from '../top-bar/folder-menu.tsx';
import type { TopValues } from '../top-bar/top-inputs.ts';
import type { TurnActions } from './sending/use-turn-actions.ts';
import type { OpenThread } from './use-thread.ts';

/** What a thread's head says of where it works, and what its menu does. */
export function useThreadTop(thread: OpenThread, actions: TurnActions): TopValues {
  const { sessionId, conversation, place, inputs } = thread;
  const { provider, title, appLink, pending } = conversation;
  const { running } = thread.turns;
  const onDelete = pending || inputs.starting ? undefined : inputs.onDelete;
  const opensInApp = appLink !== undefined && !isAcpProvider(provider);

  return {
    subtitle: place.subtitle,
    where: place.where,
    folder: place.movable ? <Folder thread={thread} /> : undefined,
    chip: <Chips thread={thread} />,
    step: useEndedStep(thread),
    openInApp: opensInApp
      ? { label: t('agent.open-in', { agent: place.name }), onOpen: actions.openInApp }
      : undefined,
    onStop: running && (() => actions.control(running, 'stop')),
    onDelete: onDelete && (() => onDelete({ sessionId, title, running: running !== undefined })),
  };
}

function Folder({ thread: { sessionId, conversation, place, inputs, notice } }: { thread: OpenThread }) {
  const { agents } = useApi();
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  function follow(movedTo: string) {
    // Whoever has gone on meanwhile isn't called back.
    if (!isShown.current) return;
    const draft = agentDraftKey(sessionId);
    // A file of a withdrawn message can't leave its thread.
    const mayLeave = readStrip(draft).every(({ kind }) => kind !== 'sent');
    if (mayLeave) moveWholeDraft(draft, agentDraftKey(movedTo));
    inputs.onMoved?.(movedTo);
  }

  function move(folderId: string) {
    notice.say(undefined);
    agents.moveToFolder(sessionId, folderId).then(follow, () => notice.say(t('agent.folder.failed')));
  }
  return (
    <FolderMenu
      folders={place.device?.workspaces ?? []}
      current={conversation.workspaceId}
      label={conversation.workspaceLabel}
      onPick={move}
    />
  );
}

function Chips({ thread }: { thread: OpenThread }) {
  const { agents } = useApi();
  const { sessionId, conversation, place, plansFirst, notice } = thread;
  const { provider } = conversation;
  const { online, waits } = place;
  return (
    <>
      <AgentChip
        conversation={conversation}
        // Until the thread exists, there is nothing that a choice could be kept with.
        models={waits ? undefined : place.device?.models?.[provider]}
        context={conversation.context}
        online={online && !place.removedHere && !waits}
        where={place.where}
        openOn={thread.modelMenu.openOn}
        onChoose={(change) => notice.run(() => agents.setOptions(sessionId, change))}
      />
      {!waits && isAcpProvider(provider) && place.info?.planMode && (
        <Button
          kind="quiet"
          size="small"
          aria-pressed={plansFirst.active}
          disabled={thread.turns.running !== undefined}
          onClick={plansFirst.onToggle}
        >
          {t('proposals.plans-first')}
        </Button>
      )}
      {!waits && (
        <ToolsChip
          sessionId={sessionId}
          tools={thread.tools}
          agent={place.name}
          provider={provider}
          computer={place.deviceName}
          online={online}
          openOn={thread.toolsPanel.openOn}
        />
      )}
    </>
  );
}

/** The step of a plan that this thread failed at or was stopped in can be tried again, also by another agent. */
function useEndedStep({ sessionId, agents: status, replies, notice }: OpenThread): TopValues['step'] {
  const { agents } = useApi();
  const ended = replies.on ? endedStep({ sessionId, running: false }, status.plans ?? []) : undefined;
  if (!ended) return undefined;
  const { plan, step } = ended;
  return {
    retry: () => notice.run(() => agents.runPlanStep(plan.id, step.id)),
    change: (canChange(plan) ? changeChoices(step, status) : []).map((provider) => ({
      provider,
      onPick: () => notice.run(() => agents.runPlanStep(plan.id, step.id, provider)),
    })),
  };
}
