/*
 * Asks for a folder when an agent can't start without one, and starts the agent there. Each
 * offered folder and the button for another one lead to the same startIn, which blocks the buttons
 * while it runs. A result goes to the parent through onResult; a failure stays here as an inline
 * error, and the user can try again.
 */
import { useState } from 'react';
import type { ConversationStarted, FolderNeed } from '../../../main/agents/threads/conversation-start.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { Author } from '../../conversation/messages/author.tsx';
import { useApi } from '../../kit/api.tsx';
import { Card, CardHead } from '../../kit/cards/card.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';
import styles from './agent-folder-pane.module.css';
import { tildify } from './tildify.ts';

interface AgentFolderPaneProps {
  need: FolderNeed;
  /**
   * Called only when the start gave a result, not on a failure.
   */
  onResult: (result: ConversationStarted) => void;
}

/** Stands in the place of a new conversation that can't tell which folder to work in. */
export function AgentFolderPane({ need: { provider, folders, detected }, onResult }: AgentFolderPaneProps) {
  const { agents } = useApi();
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<string>();
  // The detected folder leads the list. When nothing is offered at all, the button for another
  // folder gets the stronger look, as it is the only way on.
  const offered = detected ? [detected, ...folders] : folders;
  const name = providerName(provider);

  /** Starts the agent in a folder. Without a path the system asks for one. */
  async function startIn(path: string | null) {
    // Nothing is started for this provider, and neither busy nor problem changes.
    if (provider === 'tovra') return;
    setBusy(true);
    // Takes away the error of an earlier try, so that it doesn't stand beside a running one.
    setProblem(undefined);
    try {
      const result = await agents.startInFolder(provider, path);
      // An empty result is no error: the parent hears nothing, and the pane stays for another
      // choice.
      if (result) onResult(result);
    } catch (error) {
      // Also catches what onResult throws, since that call is inside the same try.
      setProblem(failureText(error, t('app.start-failed')));
    }
    // Reached after success and failure alike, because the catch doesn't throw again; without it
    // the buttons would stay disabled.
    setBusy(false);
  }

  return (
    <section className={styles.pane} aria-label={t('sidebar.new-agent', { agent: name })}>
      <Toolbar>{null}</Toolbar>
      <div className={styles.turn}>
        <Author avatar={<AgentMark provider={provider} size="sm" />} name={name} />
        <Card tone="asking" aria-busy={busy}>
          <CardHead
            mark={<Icon name="files" />}
            title={t('agents.folder.choose', { name })}
            aside={
              <Button
                size="small"
                kind={offered.length > 0 ? 'quiet' : 'secondary'}
                disabled={busy}
                onClick={() => startIn(null)}
              >
                {t('agents.folder.choose-other')}
              </Button>
            }
          />
          {offered.map(({ path, label }) => (
            <div key={path} className={styles.folder}>
              <b>{label}</b>
              <span title={path}>{tildify(path)}</span>
              <Button
                size="small"
                // Whoever works by voice says the words that they see.
                aria-label={`${t('agents.folder.use')} ${label}`}
                title={t('agents.folder.use-named', { name: label })}
                disabled={busy}
                onClick={() => startIn(path)}
              >
                {t('agents.folder.use')}
              </Button>
            </div>
          ))}
        </Card>
        {problem && <InlineError>{problem}</InlineError>}
      </div>
    </section>
  );
}
