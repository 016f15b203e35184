import type { AgentRequest } from '../../conversation/events/agent-request.ts';
import type { ConversationAgent } from '../../conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import type { ActiveMeeting } from '../../meetings/active-meeting.ts';
import type { MeetingAppRow } from '../../meetings/meeting-app.ts';
import type { Availabilities } from '../computer/agent-availability.ts';

/** What runs on this computer: the agents, the meeting being noted, and what still has to go up. */
export interface CoreStatus {
  connection: 'not_set_up' | 'connecting' | 'online' | 'offline';
  providers: Availabilities | null;
  signingIn: ConversationAgent | null;
  meeting: { enabled: boolean; active: ActiveMeeting | null; finishing?: true };
  meetingApps: MeetingAppRow[];
  conversations: AgentConversationRow[];
  turnsRunning: number;
  ring?: RingHolder;
  unsent: { events: number; audio: number };
  /** What agents on this computer wait to be told. */
  localRequests: LocalRequest[];
  grants: StandingGrant[];
}

export interface LocalRequest {
  request: AgentRequest;
}

/** Which of the user's computers holds the ring. */
export interface RingHolder {
  holder: { deviceId: string; name: string } | null;
  you: boolean;
  epoch: number;
}

/** A permission that an agent keeps. */
export interface StandingGrant {
  id: string;
  kind: 'rule' | 'conversation' | 'scope' | 'sessions';
  /** The path of the folder that it holds in. */
  folder: string;
  createdAt: number;
  conversationId?: string;
  text?: string;
}
