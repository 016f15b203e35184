import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { TabCommand, WindowState } from '../../../main/shell/windows/window-tabs.ts';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { moveWholeDraft } from '../../composer/draft/move-whole-draft.ts';
import { norivaDraftKey, renameNamed } from '../../composer/draft/unsent-drafts.ts';
import { useApi } from '../../kit/api.tsx';
import { renameChat } from '../navigation/removals.ts';
import { fromSaved, toSaved } from '../navigation/saved-tabs.ts';
import { applyCommand, updateTabs, type WindowTabs } from '../navigation/window-tabs.ts';
import type { TabQueue } from './tab-queue.ts';

export type ChangeTabs = (change: (tabs: WindowTabs) => WindowTabs) => void;

/** The tabs of this window, from where they were left. The core is told whenever that would be somewhere else. */
export function useWindowTabs(
  initial: WindowState | undefined,
  commands: TabQueue,
): [WindowTabs, ChangeTabs] {
  const { window: own, chat } = useApi();
  const [tabs, setTabs] = useState(() => fromSaved(initial));
  const change: ChangeTabs = useCallback((how) => setTabs(how), []);

  useLayoutEffect(() => {
    const take = (command: TabCommand) => change((current) => applyCommand(current, command));
    commands.take = take;
    for (const command of commands.waiting.splice(0)) take(command);
    return () => {
      commands.take = undefined;
    };
  }, [commands, change]);

  const kept = useRef('');
  useEffect(() => {
    const saved = toSaved(tabs);
    const text = JSON.stringify(saved);
    if (text === kept.current) return;
    kept.current = text;
    own.setTabs(saved).catch(() => {});
  }, [own, tabs]);

  useEffect(
    () =>
      chat.onRenamed(({ from, to }) => {
        const draftKey = norivaDraftKey(from);
        renameNamed(from, to);
        moveWholeDraft(draftKey, norivaDraftKey(to));
        moveWholeDraft(agentDraftKey(from), agentDraftKey(to));
        change((current) => updateTabs(current, (navigation) => renameChat(navigation, from, to)));
      }),
    [chat, change],
  );

  return [tabs, change];
}
