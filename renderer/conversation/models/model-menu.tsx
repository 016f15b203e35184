import { useState } from 'react';
import type { AgentModel } from '../../../main/agents/computer/agents-status.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { MenuAction, MenuChoice, MenuFoot, MenuGroup } from '../../kit/menus/menu-rows.tsx';
import { t } from '../../kit/translator.ts';
import { type ModelChange, splitModels } from './model-choice.ts';
import { effortLabel } from './model-words.ts';

interface ModelMenuProps {
  models: readonly AgentModel[];
  /** Those in force. */
  model?: AgentModel;
  effort?: string;
  onChoose: (change: ModelChange) => void;
  /** Says from when a choice holds. */
  foot?: boolean;
}

/** The rows of a menu that choose a model, and how hard it thinks. */
export function ModelMenu({ models, model, effort, onChoose, foot = true }: ModelMenuProps) {
  const [wantsAll, setWantsAll] = useState(false);
  const { shown, more } = splitModels(models);
  const showsAll = wantsAll || more.length === 0 || more.some(({ id }) => id === model?.id);

  function showAll() {
    // The row that has the focus is about to go, and the keys must stay in the menu.
    document.activeElement?.closest<HTMLElement>('[role="menu"]')?.focus();
    setWantsAll(true);
  }

  return (
    <>
      <MenuGroup caption={t('agent.model')}>
        {(showsAll ? [...shown, ...more] : shown).map(({ id, label }) => (
          <MenuChoice key={id} checked={id === model?.id} onPick={() => onChoose({ model: id })}>
            {label}
          </MenuChoice>
        ))}
        {!showsAll && (
          <MenuAction onPick={showAll}>
            {t('agent.more-models')}
            <Icon name="chevronDown" />
          </MenuAction>
        )}
      </MenuGroup>
      {!!model?.efforts?.length && (
        <>
          <hr />
          <MenuGroup caption={t('agent.effort')}>
            {model.efforts.map((id) => (
              <MenuChoice key={id} checked={id === effort} onPick={() => onChoose({ effort: id })}>
                {effortLabel(id)}
              </MenuChoice>
            ))}
          </MenuGroup>
        </>
      )}
      {foot && <MenuFoot>{t('agent.applies-new')}</MenuFoot>}
    </>
  );
}
