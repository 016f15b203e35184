/*
 * Gathers the less frequent actions on a conversation behind one button. `MoreMenu` decides
 * whether there is a button at all, and `MoreItems` builds the rows from the same `top` values.
 */
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { MenuAction } from '../../kit/menus/menu-rows.tsx';
import { t } from '../../kit/translator.ts';
import type { TopValues } from './top-inputs.ts';

export function MoreMenu({ top }: { top: TopValues }) {
  // Leaving `stoppable` out means true. `MoreItems` repeats this default, and the two must stay
  // alike or the button and its rows would disagree.
  const { stoppable = true, step, onSetMain, onDelete } = top;
  if (!stoppable && !step && !onSetMain && !onDelete) return null;
  const label = t('agent.more');
  return (
    <Popover
      kind="menu"
      label={label}
      trigger={({ open, toggle }) => (
        <IconButton icon="menuDots" label={label} opens="menu" expanded={open} onClick={toggle} />
      )}
    >
      {(close) => <MoreItems top={top} close={close} />}
    </Popover>
  );
}

function MoreItems({ top, close }: { top: TopValues; close: () => void }) {
  const { openInApp, step, stoppable = true, onStop, onSetMain, onDelete } = top;

  // A row without an action is shown disabled rather than left out, as with stop when `onStop` is
  // missing. The label is also the key, so rows built from a list need different labels.
  function item(label: string, act: (() => void) | undefined) {
    function pick() {
      close();
      act?.();
    }
    return (
      <MenuAction key={label} disabled={!act} onPick={pick}>
        {label}
      </MenuAction>
    );
  }

  // Rules are drawn only between groups that exist: the first needs a row above the main-chat one,
  // the second needs both that row and delete.
  return (
    <>
      {openInApp && item(openInApp.label, openInApp.onOpen)}
      {step && item(t('proposals.draft.retry'), step.retry)}
      {step?.change.map(({ provider, onPick }) =>
        item(t('proposals.draft.change-to', { agent: providerName(provider) }), onPick),
      )}
      {stoppable && item(t('agent.stop'), onStop)}
      {onSetMain && (openInApp || step || stoppable) && <hr />}
      {onSetMain && item(t('main-chat.set'), onSetMain)}
      {onSetMain && onDelete && <hr />}
      {onDelete && item(t('agent.delete'), onDelete)}
    </>
  );
}
