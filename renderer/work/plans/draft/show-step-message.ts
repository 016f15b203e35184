import { glideTo } from '../../../kit/page/glide-to.ts';

/** A message that the product AI sent into other conversations lists their ids here, with blanks between. */
const SENT_TO = 'data-sent-to';

/** Scrolls the chat to the message that went to a step's conversation, if it shows one. */
export function showStepMessage(conversationId: string): boolean {
  const isMessage = (each: Element) => each.getAttribute(SENT_TO)?.split(' ').includes(conversationId);
  return glideTo(() => [...document.querySelectorAll(`[${SENT_TO}]`)].find(isMessage)) !== undefined;
}

/** What a press on a sent step does; nothing while it has no conversation. */
export function stepOpener(
  conversationId: string | undefined,
  anchor: string,
  onOpen: (conversationId: string, anchor: string) => void,
): (() => void) | undefined {
  if (!conversationId) return undefined;
  return () => {
    if (!showStepMessage(conversationId)) onOpen(conversationId, anchor);
  };
}
