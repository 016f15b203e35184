/*
 * Shows a button with the number of tools that are on, and opens the panel with their switches. A
 * flipped switch goes through `withChoice` for the list on screen and through `agents.setTool` for
 * the agent. The list is read again when the button opens the panel and when the computer comes
 * back online.
 */
import { useEffect, useRef } from 'react';
import type { ConversationTools, ToolSwitch } from '../../../main/agents/messages/agent-tools.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { useToolsTrustSeen } from '../../kit/page/preferences.ts';
import { t } from '../../kit/translator.ts';
import { toolsOn, withChoice } from './tool-rules.ts';
import styles from './tools.module.css';
import { ToolsBody } from './tools-body.tsx';

interface ToolsChipProps {
  sessionId: string;
  tools: CachedRead<ConversationTools>;
  /** The agent's name. */
  agent: string;
  provider: string;
  /** The name of the computer that it runs on. */
  computer: string;
  online: boolean;
  /** Opens the panel whenever it counts up. */
  openOn?: number;
}

/** What the agent can use in this conversation, and the switches for it. */
export function ToolsChip({
  sessionId,
  tools: read,
  agent,
  provider,
  computer,
  online,
  openOn,
}: ToolsChipProps) {
  const { agents } = useApi();
  // Everything below uses `shown`, not `read.data`, so the count and the switches agree. In the
  // panel `problem` goes before the read's own message, which is passed on only while online.
  const { shown, problem, mutate } = useOptimistic(read.data, read.set);
  const [trustSeen, setTrustSeen] = useToolsTrustSeen();

  const { reload } = read;
  const wasOnline = useRef(online);
  // Only the step from offline to online reloads. The ref starts with the first value of `online`,
  // so mounting while online asks for nothing extra, and neither does a new `reload` while the
  // state stays the same.
  useEffect(() => {
    if (online && !wasOnline.current) reload();
    wasOnline.current = online;
  }, [online, reload]);

  function onSwitch(kind: ToolSwitch, name: string, enabled: boolean) {
    // Switching something on counts as having seen the trust note; switching off doesn't.
    // `ToolsBody` holds on to the note until this opening ends.
    if (enabled) setTrustSeen(true);
    mutate({
      change: (tools) => withChoice(tools, kind, name, enabled),
      send: () => agents.setTool(sessionId, kind, name, enabled),
      // The answer to `setTool` is taken as the whole new list. The lane below names the
      // conversation and not the tool, so all its switches share one.
      settle: (_, answer) => answer,
      lane: `tools:${sessionId}`,
      failed: (failure) => failureText(failure, t('agent.tools.change-failed')),
    });
  }

  // Either source is enough: the caller's `online`, or a list that itself says it is offline.
  // Before there is a list, only `online` decides.
  const offline = !online || shown?.offline === true;
  const count = shown ? toolsOn(shown) : 0;
  return (
    <Popover
      label={t('agent.tools.title')}
      className={styles.layer}
      openOn={openOn}
      trigger={({ open, toggle }) => (
        <Button
          kind="quiet"
          size="small"
          title={t('agent.tools.hint')}
          aria-haspopup="dialog"
          aria-expanded={open}
          onClick={() => {
            // `open` is still the state before the click, so this reloads on the way in and not on
            // closing.
            if (!open) reload();
            toggle();
          }}
        >
          <span className={styles.chip}>
            <Icon name="plug" />
            <span className={styles.word}>{t('agent.tools.chip')}</span>{' '}
            {count > 0 && <span className={styles.count}>{count}</span>}
          </span>
        </Button>
      )}
    >
      {() => (
        <ToolsBody
          tools={shown}
          read={read}
          owner={{ agent, provider, live: !offline, onSwitch }}
          computer={computer}
          firstUse={!trustSeen}
          problem={problem ?? (online ? read.message : undefined)}
        />
      )}
    </Popover>
  );
}
