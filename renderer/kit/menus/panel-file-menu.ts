import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { onThis } from '../formats/device-wording.ts';
import { t } from '../translator.ts';
import { joinGroups } from './menu-items.ts';

const ACTIONS = ['open', 'reveal', 'copy-path', 'copy-relative-path', 'use', 'save', 'share'] as const;
export type PanelFileAction = (typeof ACTIONS)[number];

interface PanelFile {
  /** It lies on this computer. */
  local: boolean;
  /** Its content is at hand. */
  usable: boolean;
  /** A later version took its place. */
  earlier?: boolean;
  /** The panel can keep files in the library. */
  keep?: boolean;
  canShare?: boolean;
}

/** The menu of a file that a conversation changed or made. */
export function panelFileMenu(file: PanelFile): MenuEntry[] {
  const { local, usable, earlier = false, keep = false, canShare = false } = file;
  const isHere = local && !earlier;
  const offered: [PanelFileAction, string, boolean][][] = [
    [
      ['open', t('menu.ctx.open-default'), usable],
      ['reveal', onThis(t('menu.ctx.reveal')), isHere],
    ],
    [
      ['copy-path', t('menu.ctx.copy-path'), isHere],
      ['copy-relative-path', t('menu.ctx.copy-relative-path'), !earlier],
    ],
    [
      ['use', t('menu.ctx.use-in-message'), usable && !earlier],
      ['save', t('menu.ctx.save-to-noriva'), usable && keep],
      ['share', t('menu.ctx.share'), usable && keep && canShare],
    ],
  ];
  return joinGroups(
    offered.map((group) =>
      group.filter(([, , isOffered]) => isOffered).map(([id, label]) => ({ id, label })),
    ),
  );
}

export function panelFileChoice(id: string): PanelFileAction | undefined {
  return ACTIONS.find((action) => action === id);
}
