/*
 * Shows the menu for a made file, waits for the choice and carries it out, keeping one message and
 * one busy flag for whichever file was last acted on. Both ways of opening lead through openAt,
 * which hands 'use' to the mention path and other choices to perform.
 */
import { type MouseEvent, useCallback, useState } from 'react';
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import type { OutputInfo } from '../../../main/files/output-info.ts';
import type { Anchor } from '../../../main/shell/windows/window-records.ts';
import { hasBytes } from '../../conversation/outputs/output-words.ts';
import { useApi } from '../../kit/api.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { useCanShare } from '../../kit/files/file-commands.ts';
import { type PanelFileAction, panelFileChoice, panelFileMenu } from '../../kit/menus/panel-file-menu.ts';
import { below } from '../../kit/menus/use-menu.ts';
import { t } from '../../kit/translator.ts';
import { addMention } from './add-mention.ts';

interface OutputMenuInputs {
  sessionId: string;
  infoOf: (output: AgentOutput) => OutputInfo | undefined;
  isEarlier: (output: AgentOutput) => boolean;
  /** A file was put into the next message. */
  onUsed?: () => void;
}

/** What is said of the last thing done: how it went beside the file, why it didn't in the viewer's bar. */
interface Said {
  notice?: string;
  failure?: string;
}

/**
 * An action without an entry ends with an undefined notice, so nothing is said of its success.
 */
const DONE: Partial<Record<PanelFileAction, string>> = {
  'copy-path': t('files.made.path-copied'),
  'copy-relative-path': t('files.made.path-copied'),
  save: t('files.made.saved'),
};

/** The menu of a file that a conversation made, and what comes of what is chosen there. */
export function useOutputMenu({ sessionId, infoOf, isEarlier, onUsed }: OutputMenuInputs) {
  const { agents, window: own } = useApi();
  const canShare = useCanShare();
  // Each say replaces the whole object, so a notice and a failure don't stand together.
  const [said, say] = useState<Said>({});
  const [isBusy, setIsBusy] = useState(false);
  // Keeps its identity between renders, so it can stand in a dependency list. Called with
  // undefined, it clears the failure and the notice alike.
  const fail = useCallback((failure: string | undefined) => say({ failure }), []);

  function use(output: AgentOutput) {
    // A mention that isn't taken ends here with a failure, and onUsed isn't told.
    if (!addMention(sessionId, output)) return fail(t('chat.queue.withdrawing-wait'));
    say({ notice: t('files.made.used') });
    onUsed?.();
  }

  async function perform(action: Exclude<PanelFileAction, 'use'>, { id, path }: AgentOutput, at: Anchor) {
    say({});
    setIsBusy(true);
    try {
      // The relative path is already at hand in the output, so it is copied here without asking
      // outputs.act.
      if (action === 'copy-relative-path') await navigator.clipboard.writeText(path);
      else await agents.outputs.act(sessionId, id, action, at);
      say({ notice: DONE[action] });
    } catch (error) {
      fail(failureText(error, t('agent.went-wrong')));
    }
    // Reached after a failure too, because the catch above takes the error.
    setIsBusy(false);
  }

  async function openAt(output: AgentOutput, at: Anchor) {
    const info = infoOf(output);
    const items = panelFileMenu({
      local: info?.here === 'local',
      usable: hasBytes(output, info),
      earlier: isEarlier(output),
      keep: true,
      canShare,
    });
    if (items.length === 0) return;
    // A menu that couldn't be shown counts like one closed without a choice: both arrive as an
    // empty text.
    const action = panelFileChoice((await own.showMenu(items, at).catch(() => undefined)) ?? '');
    if (action === 'use') use(output);
    else if (action) await perform(action, output, at);
  }

  return {
    said,
    /** Forgets what was said: it was of another file. */
    clear: useCallback(() => say({}), []),
    fail,
    isBusy,
    use,
    openUnder: (button: Element, output: AgentOutput) => openAt(output, below(button)),
    openAtPointer(event: MouseEvent, output: AgentOutput) {
      // Keeps the browser's own response to the event, such as its context menu, from coming as
      // well.
      event.preventDefault();
      openAt(output, { x: event.clientX, y: event.clientY });
    },
  };
}
