import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useMainChatChoice, useSetMainChat } from '../../conversation/main-chat/set-main-chat.ts';
import { useApi } from '../../kit/api.tsx';
import { createThreadCommands, type Now } from './thread-commands.ts';
import type { ThreadSheet } from './thread-sheets.tsx';
import { createThreadWrites } from './thread-writes.ts';

/** The commands, with the sheet that one of them opened and why the last one failed. */
export function useThreadCommands(known: Omit<Now, 'setMainChat'>) {
  const api = useApi();
  const [error, setError] = useState<string>();
  const [sheet, openSheet] = useState<ThreadSheet>();
  const setMainChat = useSetMainChat();
  const current: Now = { ...known, setMainChat: useMainChatChoice() ? setMainChat : undefined };
  const latest = useRef(current);
  useLayoutEffect(() => {
    latest.current = current;
  });

  const writes = useMemo(() => createThreadWrites(api, setError), [api]);
  const commands = useMemo(
    () =>
      createThreadCommands({ now: () => latest.current, showMenu: api.window.showMenu, writes, openSheet }),
    [api, writes],
  );
  return { commands, writes, error, sheet, closeSheet: () => openSheet(undefined) };
}
