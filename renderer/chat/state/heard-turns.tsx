import { createContext, type ReactNode, use, useEffect, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { createNorivaChat, type NorivaChat } from './noriva-chat.ts';

const Heard = createContext<NorivaChat | undefined>(undefined);

/**
 * Hears the replies to what is sent inside it. The window's middle has one for as long as somebody is signed in: what
 * streams while another section is shown can be read nowhere else. A pane has its own, since a first message has no
 * chat yet that would tell it from one in the middle.
 */
export function HeardTurns({ children }: { children: ReactNode }) {
  const api = useApi();
  const [chat] = useState(() => createNorivaChat(api, (draw) => requestAnimationFrame(draw)));
  useEffect(() => chat.listen(), [chat]);
  return <Heard value={chat}>{children}</Heard>;
}

export function useHeardTurns(): NorivaChat {
  const chat = use(Heard);
  if (!chat) throw new Error('Nobody hears the replies of this chat.');
  return chat;
}
