/*
 * Draws a small kit button from a catalog key, and sends its action to the core when `does` is a
 * string or calls it when it is a function. Such a function gets no arguments, so the click event
 * doesn't reach it.
 */
import type { ComponentProps } from 'react';
import type { TextKey } from '../../../catalogs/translator.ts';
import type { PanelAction } from '../../../main/live/panel/panel-messages.ts';
import { Button } from '../../kit/controls/button.tsx';
import { bridge, t } from '../bridge.ts';

interface SmallButtonProps extends Pick<ComponentProps<typeof Button>, 'kind'> {
  text: TextKey;
  /** An action for the core, or something else to do. */
  does: PanelAction | (() => void);
}

export function SmallButton({ text, does, kind }: SmallButtonProps) {
  return (
    <Button size="small" kind={kind} onClick={() => (typeof does === 'string' ? bridge.act(does) : does())}>
      {t(text)}
    </Button>
  );
}
