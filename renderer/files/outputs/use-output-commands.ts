/*
 * Turns the actions offered on a made file into outputs.act calls for one session and output id.
 * Nothing is returned to the caller: a rejected call comes back as text through onFailure, and a
 * new action first clears the earlier text with undefined.
 */
import { useMemo } from 'react';
import type { AgentOutput, OutputAction } from '../../../main/conversation/files/agent-output.ts';
import type { Anchor } from '../../../main/shell/windows/window-records.ts';
import { useApi } from '../../kit/api.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import type { FileCommands } from '../../kit/files/file-commands.ts';
import { t } from '../../kit/translator.ts';

/** What the system can do with a file that an agent made. */
export function useOutputCommands(
  sessionId: string,
  { id }: Pick<AgentOutput, 'id'>,
  onFailure: (text: string | undefined) => void,
): FileCommands {
  const { outputs } = useApi().agents;
  // The commands keep their identity until one of these dependencies changes, so an onFailure made
  // anew at each render would rebuild them each time.
  return useMemo(() => {
    function act(action: OutputAction, at?: Anchor) {
      onFailure(undefined);
      outputs
        .act(sessionId, id, action, at)
        .catch((error) => onFailure(failureText(error, t('agent.changes-pane.open-failed'))));
    }
    return {
      preview: () => act('open'),
      open: () => act('open'),
      browser: () => act('browser'),
      reveal: () => act('reveal'),
      share: (at) => act('share', at),
    };
  }, [outputs, sessionId, id, onFailure]);
}
