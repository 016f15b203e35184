import { type MouseEvent, useState } from 'react';
import { addMention } from '../files/outputs/add-mention.ts';
import { useApi } from '../kit/api.tsx';
import { failureText } from '../kit/data/failure-text.ts';
import { type PanelFileAction, panelFileChoice, panelFileMenu } from '../kit/menus/panel-file-menu.ts';
import { t } from '../kit/translator.ts';
import { pathParts } from './diff/shown-file.ts';

export interface Notice {
  text: string;
  failed?: true;
}

interface FileMenuInputs {
  sessionId: string;
  local: boolean;
  /** A notice goes when another file is selected. */
  selected?: string;
  onUsed?: () => void;
}

/** The menu of a changed file's row, and what came of the last thing that was chosen in it. */
export function useFileMenu({ sessionId, local, selected, onUsed }: FileMenuInputs) {
  const { agents, window: own } = useApi();
  const [notice, setNotice] = useState<Notice>();
  const [noticeOf, setNoticeOf] = useState(selected);
  if (noticeOf !== selected) {
    setNoticeOf(selected);
    setNotice(undefined);
  }

  async function perform(action: PanelFileAction, path: string): Promise<Notice | undefined> {
    if (action === 'use') return putInMessage(path);
    if (action === 'copy-relative-path') await navigator.clipboard.writeText(path);
    else if (action === 'open') await agents.openChange(sessionId, path);
    else if (action === 'reveal' || action === 'copy-path')
      await agents.openChange(sessionId, path, undefined, action);
    return action.startsWith('copy') ? { text: t('files.made.path-copied') } : undefined;
  }

  function putInMessage(path: string): Notice {
    if (!addMention(sessionId, { path, name: pathParts(path).name, mime: '', bytes: 0 }))
      return { text: t('chat.queue.withdrawing-wait'), failed: true };
    onUsed?.();
    return { text: t('files.made.used') };
  }

  async function showMenu(event: MouseEvent, path: string) {
    event.preventDefault();
    const at = { x: Math.round(event.clientX), y: Math.round(event.clientY) };
    const chosen = await own.showMenu(panelFileMenu({ local, usable: local }), at).catch(() => undefined);
    const action = chosen ? panelFileChoice(chosen) : undefined;
    if (!action) return;
    setNotice(undefined);
    perform(action, path).then(setNotice, (error) =>
      setNotice({ text: failureText(error, t('agent.changes-pane.open-failed')), failed: true }),
    );
  }

  return { notice, showMenu };
}
