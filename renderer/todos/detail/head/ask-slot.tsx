/*
 * Chooses which ask button a to-do's head shows. A to-do with a chat gets a split button that
 * leads to that chat; otherwise the button gives the to-do away, with a menu of other takers if
 * routing is on and there are any. Without a chat and without onAsk nothing is drawn.
 */
import { AGENT_AUTO_ROUTING } from '../../../../main/account/feature-flags.ts';
import { AskNorivaSplitButton } from '../../../composer/ask/ask-noriva-split-button.tsx';
import { askChoices } from '../../../composer/recipients/agent-choices.ts';
import { AskNorivaButton } from '../../../kit/detail-head/ask-noriva-button.tsx';
import type { AskItem } from '../../../kit/detail-head/ask-pane.ts';
import { useAgentsStatus } from '../../../kit/status/agents.ts';
import { useExperiments } from '../../../kit/status/experiments.ts';
import { useRecentThreads } from '../../../kit/threads/recent-threads.ts';
import type { TodoChat } from '../../../work/todo-chat/todo-chat.ts';
import type { TodoInspectorProps } from '../todo-inspector.tsx';

interface AskSlotProps
  extends Pick<
    TodoInspectorProps,
    'onAsk' | 'onHandOff' | 'onSendTo' | 'onWrite' | 'onOpenChat' | 'onRunAgain' | 'run'
  > {
  item: AskItem;
  /** Somebody works on it, or did. */
  chat?: TodoChat;
}

/** Gives a to-do to somebody, and once it is given leads to where it is worked on. */
export function AskSlot(props: AskSlotProps) {
  const { item, chat, onAsk, onHandOff, onSendTo, onWrite, onOpenChat, onRunAgain, run } = props;
  const experiments = useExperiments();
  const choices = askChoices(experiments, useAgentsStatus());
  // Recent threads are asked for only where sending to one is possible. The result is a function,
  // called below and handed on to the button.
  const threads = useRecentThreads(undefined, { enabled: onSendTo !== undefined });

  if (chat) {
    // While sessionId is still missing, a click on the button does nothing.
    const { sessionId, provider } = chat;
    return (
      <AskNorivaSplitButton
        item={item}
        chat={chat}
        onAsk={() => sessionId && onOpenChat({ sessionId, provider }, item)}
        onRunAgain={onRunAgain && (() => onRunAgain(item))}
      />
    );
  }
  if (!onAsk) return null;
  // One agent, one recent thread or a way to write is enough for the menu.
  const hasOthers = choices.length > 0 || onWrite !== undefined || threads().length > 0;
  // Needs the flag and at least one of the two handlers; onPick below relies on that to have
  // somewhere to send the to-do.
  const isRouted = experiments.flags[AGENT_AUTO_ROUTING] === true && (onHandOff ?? onSendTo) !== undefined;
  if (!isRouted || !hasOthers) return <AskNorivaButton item={item} onAsk={() => onAsk(item)} />;
  return (
    <AskNorivaSplitButton
      item={item}
      choices={choices}
      threads={threads}
      onAsk={() => onAsk(item)}
      onPick={(provider) => {
        // Handing off wins when both handlers are there, and goes through run; sending to the
        // agent is the fallback.
        if (onHandOff) run(() => onHandOff(provider, { todo: { id: item.id, title: item.title } }));
        else onSendTo?.([item], { kind: 'agent', provider });
      }}
      onSendTo={onSendTo && ((pick) => onSendTo([item], pick))}
      onWrite={onWrite && ((provider) => onWrite(item, provider))}
    />
  );
}
