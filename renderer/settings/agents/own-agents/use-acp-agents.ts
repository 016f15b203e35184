import { useEffect, useRef, useState } from 'react';
import type { AcpAgent, AcpChange } from '../../../../main/agents/acp/acp-agent.ts';
import type { AgentsView } from '../../../../main/agents/computer/agents-status.ts';
import { useApi } from '../../../kit/api.tsx';
import { failureText } from '../../../kit/data/failure-text.ts';
import { t } from '../../../kit/translator.ts';
import { acpProvider, removedNotice, reportedAcp } from './acp-words.ts';

const inOrder = (names: readonly string[]) => names.toSorted().join('\n');

/** The agents that the user has added on this computer. */
export function useAcpAgents(status: AgentsView, onProblem: (problem: string | undefined) => void) {
  const { agents } = useApi();
  const [added, setAdded] = useState<AcpAgent[]>();
  /** What was changed holds only once the agents' program has started again. */
  const [waiting, setWaiting] = useState(false);
  const [removed, setRemoved] = useState<string>();
  /** Rises with every read and every change: what an older read still answers isn't so any more. */
  const newest = useRef(0);
  const reported = reportedAcp(status);
  const reportedNames = reported.join('\n');

  // biome-ignore lint/correctness/useExhaustiveDependencies: read again when the computer reports others
  useEffect(() => {
    const ticket = ++newest.current;
    const isWanted = () => ticket === newest.current;
    agents.listAcp().then(
      (listed) => isWanted() && setAdded(listed),
      () => isWanted() && onProblem(t('agents.acp.read-failed')),
    );
    return () => {
      newest.current++;
    };
  }, [agents, reportedNames]);

  if (waiting && added && inOrder(reported) === inOrder(added.map(({ name }) => name))) setWaiting(false);

  function take({ agents: listed, restarted }: AcpChange) {
    newest.current++;
    setAdded(listed);
    setWaiting(!restarted);
    setRemoved(undefined);
  }

  async function countConversations(name: string): Promise<number> {
    const rows = await agents.listConversations().catch(() => []);
    const provider = acpProvider(name);
    return rows.filter((row) => row.provider === provider && row.deviceId === status.thisMacId).length;
  }

  async function remove(name: string) {
    onProblem(undefined);
    try {
      const conversations = await countConversations(name);
      take(await agents.removeAcp(name));
      setRemoved(removedNotice(name, conversations));
    } catch (error) {
      onProblem(failureText(error, t('agents.acp.remove-failed')));
    }
  }

  return { added: added ?? [], waiting, removed, take, remove };
}
