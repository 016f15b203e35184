import { useMenu } from '../../kit/menus/use-menu.ts';
import { t } from '../../kit/translator.ts';
import { ChoiceButton } from './choice-button.tsx';
import type { ChoiceOption } from './choice-row.tsx';

interface ChoiceMenuProps<Value extends string> {
  /** The control's name for assistive technology, given the label of what is chosen. */
  name: (choice: string) => string;
  /** Absent until it is known. */
  value: Value | undefined;
  options: readonly ChoiceOption<Value>[];
  /** Only for another value than the one that holds. */
  onChoose: (value: Value) => void;
}

/** Shows what is chosen, and opens what there is to choose from as a menu of the system. */
export function ChoiceMenu<Value extends string>({ name, value, options, onChoose }: ChoiceMenuProps<Value>) {
  const openMenu = useMenu();
  const current = options.find((option) => option.value === value);

  function choose(id: string) {
    const chosen = options.find((option) => option.value === id);
    if (chosen && chosen !== current) onChoose(chosen.value);
  }

  return (
    <ChoiceButton
      aria-label={name(current?.label ?? t('common.loading'))}
      value={current?.label}
      aria-haspopup="menu"
      disabled={!current}
      onClick={(event) =>
        openMenu(
          event,
          options.map((option) => ({
            id: option.value,
            label: option.label,
            checked: option === current,
          })),
          choose,
        )
      }
    />
  );
}
