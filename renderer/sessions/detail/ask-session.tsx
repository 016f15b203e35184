import { AskNorivaSplitButton } from '../../composer/ask/ask-noriva-split-button.tsx';
import { useItemRecipients } from '../../composer/recipients/use-item-recipients.ts';
import { AskNorivaButton } from '../../kit/detail-head/ask-noriva-button.tsx';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { SessionOpeners } from './session-openers.ts';

interface AskSessionProps extends Pick<SessionOpeners, 'onAsk' | 'onSendTo'> {
  /** None while there is nothing to ask about. */
  item?: AskItem;
  disabledReason?: string;
}

/** Asks the product AI about a session, or sends it to somebody else. */
export function AskSession({ item, disabledReason, onAsk, onSendTo }: AskSessionProps) {
  const choices = useItemRecipients();
  function ask() {
    if (!item) return;
    if (onAsk) onAsk(item);
    else onSendTo?.([item], { kind: 'noriva' });
  }
  if (onSendTo) {
    return (
      <AskNorivaSplitButton
        item={item}
        choices={choices}
        rememberChoice={false}
        disabledReason={disabledReason}
        onAsk={ask}
        onSendTo={(pick) => item && onSendTo([item], pick)}
      />
    );
  }
  return onAsk && <AskNorivaButton item={item} disabledReason={disabledReason} onAsk={ask} />;
}
