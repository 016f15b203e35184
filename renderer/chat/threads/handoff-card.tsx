import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import type { Handoff } from '../../../main/library/transcript/handoff.ts';
import { replyCardId, showCard } from '../../conversation/card-anchors.ts';
import { AddressChip } from '../../conversation/messages/threads/address-chip.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { formatTime } from '../../kit/formats/time.ts';
import { fullName, nameParts } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import type { HandoffSlots } from '../feed/feed-inputs.ts';
import type { HandoffPlace } from '../feed/rules/handoff-places.ts';
import type { CardSetting } from './card-setting.ts';
import { HandoffLink } from './handoff-link.tsx';
import { ThreadCard } from './thread-card.tsx';

interface HandoffCardProps {
  handoff: Handoff;
  place: HandoffPlace;
  slots?: HandoffSlots;
  setting: CardSetting;
}

/** Work that the product AI gave to an agent. With proposals it is a chip; else only a thread's newest is a card. */
export function HandoffCard({ handoff, place, slots, setting }: HandoffCardProps) {
  const { conversationId: sessionId, provider } = handoff;
  const anchor = replyCardId(handoff);
  const knownTitle = setting.threadOf.get(sessionId)?.title;

  if (setting.proposalsOn) {
    const named = slots?.title ?? knownTitle;
    return (
      <span id={anchor} data-message-id={slots?.messageId}>
        <AddressChip
          to={[{ sessionId, provider }]}
          whoIs={() => ({ provider, name: fullName(provider, named), ...nameParts(provider, named) })}
          onOpen={() => setting.actions.openBeside(sessionId, anchor)}
        />
      </span>
    );
  }

  const title = handoff.brief?.goal ?? knownTitle ?? providerName(provider);
  const newest = place.cards.at(-1);
  if (newest && newest.id !== anchor)
    return (
      <HandoffLink anchor={anchor} provider={provider} title={title} onShow={() => showCard(newest.id)} />
    );
  return (
    <ThreadCard
      thread={{ sessionId, provider, title }}
      anchor={anchor}
      source={handoff.target}
      note={earlierHandoffs(place)}
      setting={setting}
    />
  );
}

function earlierHandoffs({ cards }: HandoffPlace) {
  const [first] = cards;
  if (!first || cards.length === 1) return undefined;
  return (
    <>
      {t('chat.handoffs-here', { count: cards.length })}
      {' · '}
      <Button kind="link" onClick={() => showCard(first.id)}>
        {t('chat.first-at', { time: first.at ? formatTime(first.at) : '' })}
      </Button>
    </>
  );
}
