export const TOOL_SWITCHES = ['mcp', 'skill'] as const;
export type ToolSwitch = (typeof TOOL_SWITCHES)[number];

/** What an agent can use in a conversation. */
export interface ConversationTools {
  mcp: McpServer[];
  /** The agent doesn't say which servers it has. */
  mcpUnknown?: boolean;
  skills: AgentSkill[];
  skillsToggleable: boolean;
  skillsUnknown?: boolean;
  /** Absent until known. */
  commands?: SlashCommand[];
  /** The product's own tools. */
  noriva?: { available: boolean; tools: { name: string }[] };
  offline?: boolean;
}

export interface McpServer {
  name: string;
  enabled: boolean;
  toggleable: boolean;
  /** "project" when the folder sets it up. */
  scope?: string;
  /** "pending", "needs_auth", "failed", "connected"; absent when the computer only read the settings. */
  status?: string;
  tools?: number;
}

export interface AgentSkill {
  name: string;
  description?: string;
  enabled: boolean;
  scope?: string;
}

export interface SlashCommand {
  /** Without the slash. */
  name: string;
  description?: string;
  hint?: string;
}
