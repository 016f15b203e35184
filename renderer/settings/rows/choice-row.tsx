import { Popover } from '../../kit/layers/popover.tsx';
import { MenuChoice } from '../../kit/menus/menu-rows.tsx';
import { ChoiceButton } from './choice-button.tsx';
import { Row, type RowText } from './row.tsx';

export interface ChoiceOption<Value extends string> {
  value: Value;
  label: string;
  /** On the row, where the label would say more than is needed there. */
  short?: string;
}

interface ChoiceRowProps<Value extends string> extends RowText {
  title: string;
  value: Value;
  options: readonly ChoiceOption<Value>[];
  /** Also called with the value that holds already. */
  onChoose: (value: Value) => void;
}

/** One of a few values, in a small menu. */
export function ChoiceRow<Value extends string>(props: ChoiceRowProps<Value>) {
  const { value, options, onChoose, ...text } = props;
  const { title } = text;
  const current = options.find((option) => option.value === value);
  return (
    <Row {...text}>
      <Popover
        kind="menu"
        label={title}
        trigger={({ open, toggle }) => (
          <ChoiceButton
            label={title}
            value={current?.short ?? current?.label}
            aria-haspopup="menu"
            aria-expanded={open}
            onClick={toggle}
          />
        )}
      >
        {(close) =>
          options.map((option) => (
            <MenuChoice
              key={option.value}
              checked={option.value === value}
              onPick={() => {
                close();
                onChoose(option.value);
              }}
            >
              {option.label}
            </MenuChoice>
          ))
        }
      </Popover>
    </Row>
  );
}
