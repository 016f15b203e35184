/// <reference path="./pictures.d.ts" />
/** What the tray and its menu show, as the marks of the pages are drawn. `pictures/draw.mjs` makes the files. */
import { type NativeImage, nativeImage } from 'electron';
import type { MenuItem } from '../menus/menu-row.ts';
import acpFine from './pictures/acp@2x.png?inline';
import acp from './pictures/acp.png?inline';
import activeFine from './pictures/active@2x.png?inline';
import active from './pictures/active.png?inline';
import antigravityFine from './pictures/antigravity@2x.png?inline';
import antigravity from './pictures/antigravity.png?inline';
import claudeFine from './pictures/claude@2x.png?inline';
import claude from './pictures/claude.png?inline';
import codexFine from './pictures/codex@2x.png?inline';
import codex from './pictures/codex.png?inline';
import idleFine from './pictures/idle@2x.png?inline';
import idle from './pictures/idle.png?inline';
import takingNotesFine from './pictures/taking-notes@2x.png?inline';
import takingNotes from './pictures/taking-notes.png?inline';
import tovraFine from './pictures/tovra@2x.png?inline';
import tovra from './pictures/tovra.png?inline';

/** Data addresses for ordinary screens and for those with twice as many pixels. */
export interface Picture {
  ordinary: string;
  fine: string;
  /** Only its shape counts: macOS draws it in the colour of the text around it. */
  template: boolean;
}

export type TrayVariant = 'idle' | 'active';

export const TRAY_ICONS: Record<TrayVariant, Picture> = {
  idle: { ordinary: idle, fine: idleFine, template: true },
  active: { ordinary: active, fine: activeFine, template: true },
};

export const TAKING_NOTES_ICON: Picture = { ordinary: takingNotes, fine: takingNotesFine, template: false };

export const AGENT_MARK_ICONS = {
  claude: { ordinary: claude, fine: claudeFine, template: false },
  codex: { ordinary: codex, fine: codexFine, template: true },
  tovra: { ordinary: tovra, fine: tovraFine, template: true },
  'acp:antigravity': { ordinary: antigravity, fine: antigravityFine, template: false },
  /** Any other agent that speaks the Agent Client Protocol. */
  acp: { ordinary: acp, fine: acpFine, template: true },
} satisfies Record<string, Picture>;

export type AgentMark = keyof typeof AGENT_MARK_ICONS;
export type AgentIcons = Record<AgentMark, MenuItem['icon']>;

export function imageOf({ ordinary, fine, template }: Picture): NativeImage {
  const image = nativeImage.createFromDataURL(ordinary);
  image.addRepresentation({ scaleFactor: 2, dataURL: fine });
  image.setTemplateImage(template);
  return image;
}

export function agentIcons(): AgentIcons {
  return {
    claude: imageOf(AGENT_MARK_ICONS.claude),
    codex: imageOf(AGENT_MARK_ICONS.codex),
    tovra: imageOf(AGENT_MARK_ICONS.tovra),
    'acp:antigravity': imageOf(AGENT_MARK_ICONS['acp:antigravity']),
    acp: imageOf(AGENT_MARK_ICONS.acp),
  };
}
