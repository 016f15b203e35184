/** The menus that open over the bar. */
import { t } from '../../../catalogs/app-language.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import type { MeetingInput } from '../../meetings/meeting-devices.ts';
import type { BarOpenTarget } from './bar-bridge.ts';
import type { DictationBarDeps, MenuItem } from './bar-deps.ts';

type MenuDeps = Pick<DictationBarDeps, 'dictation' | 'menuText'>;

const SEPARATOR: MenuItem = { type: 'separator' };

const saving = withoutWaiting('[dictation] the microphone could not be saved:');

export function fullMenu(
  deps: MenuDeps,
  { hide, open }: { hide: () => void; open: (target: BarOpenTarget) => void },
): MenuItem[] {
  const { dictation } = deps;
  const { hasLast, prefs } = dictation.menu();
  return [
    { label: t('dictation-bar.menu.hide'), click: hide },
    SEPARATOR,
    { label: t('dictation-bar.menu.microphone'), submenu: microphoneMenu(deps) },
    { label: t('dictation-bar.menu.history'), click: () => open('history') },
    {
      label: t('dictation-bar.menu.paste-last'),
      enabled: hasLast,
      // Only shown: the keys are held system-wide already.
      ...(prefs.pasteLast && { accelerator: prefs.pasteLast, registerAccelerator: false }),
      click: () => dictation.afterBarClick(dictation.pasteLast),
    },
    SEPARATOR,
    { label: t('dictation-bar.menu.settings'), click: () => open('settings') },
  ];
}

export function microphoneMenu({ dictation, menuText }: MenuDeps): MenuItem[] {
  const { inputs, prefs } = dictation.menu();
  const named = inputs.map((input) => ({ ...input, name: menuText(input.name) }));
  return microphoneItems(named, prefs.microphone, (microphone) =>
    saving(() => dictation.setPrefs({ microphone })),
  );
}

/** A chosen microphone that is unplugged reads as "Auto", since the system's is used until it is back. */
export function microphoneItems(
  inputs: MeetingInput[],
  chosenId: string | null,
  choose: (id: string | null) => void,
): MenuItem[] {
  const chosen = inputs.find(({ uid }) => uid === chosenId);
  const used = chosen ?? inputs.find(({ isDefault }) => isDefault);
  const choice = (label: string, id: string | null): MenuItem => ({
    label,
    type: 'checkbox',
    checked: id === (chosen?.uid ?? null),
    click: () => choose(id),
  });

  const items = [choice(t('dictation-bar.menu.auto'), null)];
  if (inputs.length > 0) items.push(SEPARATOR, ...inputs.map(({ name, uid }) => choice(name, uid)));
  if (used)
    items.push(SEPARATOR, { label: t('dictation-bar.menu.in-use', { name: used.name }), enabled: false });
  return items;
}
