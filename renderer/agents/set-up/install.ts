/** Where to get each agent that the product knows how to have installed. */
import { useCallback } from 'react';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import { useApi } from '../../kit/api.tsx';
import { isWindows } from '../../kit/platform.ts';

/** Shown for the user to run; the product never runs it. */
export interface InstallCommand {
  posix: string;
  windows: string;
  vendor: string;
}

interface Install {
  /** Of what is downloaded. */
  name: string;
  url: string;
  command?: InstallCommand;
}

export const INSTALL: Partial<Record<ConversationAgent, Install>> = {
  claude: { name: 'Claude', url: 'https://claude.com/download' },
  codex: { name: 'ChatGPT', url: 'https://chatgpt.com/download' },
  'acp:antigravity': {
    name: 'Antigravity',
    url: 'https://antigravity.google/docs/cli-install',
    command: {
      posix: 'curl -fsSL https://antigravity.google/cli/install.sh | bash',
      windows: 'irm https://antigravity.google/cli/install.ps1 | iex',
      vendor: 'Google',
    },
  },
};

export function installCommandOf(command: InstallCommand, onWindows = isWindows): string {
  return onWindows ? command.windows : command.posix;
}

export function useInstallAgent(): (provider: ConversationAgent) => void {
  const { app } = useApi();
  return useCallback(
    (provider) => {
      const url = INSTALL[provider]?.url;
      if (url) app.openExternal(url).catch(() => {});
    },
    [app],
  );
}
