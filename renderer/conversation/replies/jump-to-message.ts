/**
 * The ways between a reply and its message. Two conversations may stand side by side and show the same message, so
 * each is looked for in its own view: the element marked `data-chat-view`.
 */
import { glideTo } from '../../kit/page/glide-to.ts';
import './message-flash.css';

export function viewOf(element: Element | null | undefined): ParentNode {
  return element?.closest('[data-chat-view]') ?? document;
}

export function messageElement(view: ParentNode, messageId: string): HTMLElement | null {
  return view.querySelector(`[data-message-id="${CSS.escape(messageId)}"]`);
}

export function jumpToMessage(messageId: string, from?: Element | null) {
  const message = glideTo(() => messageElement(viewOf(from), messageId));
  if (!message) return;
  // A frame without the mark, so that it flashes at every jump.
  delete message.dataset.flash;
  requestAnimationFrame(() => {
    message.dataset.flash = '';
  });
}
