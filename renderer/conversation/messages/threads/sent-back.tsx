/*
 * Lists the conversations that an answer was sent back to, as a row of buttons named through
 * `whoIs`. Without `onOpen` the buttons stay visible as a record but are disabled.
 */
import type { Who, WhoIs } from '../../../composer/recipients/who-is.ts';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import chips from '../sent/chips.module.css';

interface SentBackProps {
  rooms: readonly string[];
  whoIs: WhoIs;
  onOpen?: (sessionId: string, provider: Who['provider']) => void;
}

/** The ways to the conversations that an agent's answer was sent back to. */
export function SentBack({ rooms, whoIs, onOpen }: SentBackProps) {
  // Keeps an empty row of chips out of the page.
  if (rooms.length === 0) return null;
  return (
    <div className={chips.chips}>
      {rooms.map((sessionId) => {
        // The provider found here goes along to `onOpen`, so the caller needn't look it up again.
        // Session ids are the keys, so `rooms` must not repeat one.
        const { name, provider } = whoIs({ sessionId });
        const words = t('chat.sent-back', { room: name });
        return (
          <button
            key={sessionId}
            type="button"
            className={chips.chip}
            title={words}
            disabled={!onOpen}
            onClick={() => onOpen?.(sessionId, provider)}
          >
            <span className={chips.name}>{words}</span>
            <Icon name="chevronRight" />
          </button>
        );
      })}
    </div>
  );
}
