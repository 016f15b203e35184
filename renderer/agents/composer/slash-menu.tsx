import { useId, useLayoutEffect } from 'react';
import type { SlashCommand } from '../../../main/agents/messages/agent-tools.ts';
import { Offer, OfferList } from '../../composer/offers/offer.tsx';
import { type FieldRef, useActiveOption } from '../../composer/offers/use-active-option.ts';
import { t } from '../../kit/translator.ts';

interface SlashMenuProps {
  commands: readonly SlashCommand[];
  active: number;
  field: FieldRef;
  onMove: (index: number) => void;
  onPick: (command: SlashCommand) => void;
}

export function SlashMenu({ commands, active, field, onMove, onPick }: SlashMenuProps) {
  const id = useId();
  const activeId = id + active;
  useActiveOption(field, id, activeId);
  useLayoutEffect(() => {
    document.getElementById(activeId)?.scrollIntoView({ block: 'nearest' });
  }, [activeId]);

  return (
    <OfferList id={id} label={t('agent.tools.commands')}>
      {commands.map((command, index) => (
        <Offer
          key={command.name}
          id={id + index}
          selected={index === active}
          name={`/${command.name}`}
          about={command.description}
          title={command.description}
          onPointerMove={index === active ? undefined : () => onMove(index)}
          onClick={() => onPick(command)}
        />
      ))}
    </OfferList>
  );
}
