/** The one record of what runs on this computer, put together from those who know a part of it. */
import { flagOf, present } from '../../base/values/stored-values.ts';
import type { ActiveMeeting } from '../../meetings/active-meeting.ts';
import type { MeetingAppRow } from '../../meetings/meeting-app.ts';
import type { CoreStatus, StandingGrant } from './core-status.ts';
import type { DaemonStatus } from './daemon-status.ts';
import type { Phase } from './long-run.ts';

export interface MeetingsAtWork {
  enabled: boolean;
  active?: ActiveMeeting | null;
  finishing?: boolean;
  /** Finished meetings that are still going up. */
  unsentAudio: number;
  apps: MeetingAppRow[];
}

/** This computer as the back end sees it. Nobody knows whether it is online before the first read. */
export interface ExternalState {
  online?: boolean;
  providers: CoreStatus['providers'];
}

export interface StatusSources extends Pick<CoreStatus, 'signingIn' | 'conversations'> {
  phase: Phase;
  daemon: DaemonStatus | undefined;
  /** Only while another copy of the daemon holds this computer. */
  external: ExternalState | undefined;
  meetings: MeetingsAtWork | undefined;
}

/** Statuses are compared as text, so the fields always come in this order. */
export function assembleStatus(sources: StatusSources): CoreStatus {
  const { phase, daemon, external, meetings, signingIn, conversations } = sources;
  const answering = phase === 'running' ? daemon : undefined;
  return present<CoreStatus>({
    connection: connectionOf(sources),
    providers: (external ?? daemon)?.providers ?? null,
    signingIn,
    meeting: present({
      enabled: meetings?.enabled ?? false,
      active: meetings?.active ?? null,
      finishing: flagOf(meetings?.finishing),
    }),
    meetingApps: meetings?.apps ?? [],
    conversations,
    turnsRunning: daemon?.running ?? 0,
    ring: daemon?.ring,
    unsent: { events: daemon?.unsent ?? 0, audio: meetings?.unsentAudio ?? 0 },
    localRequests: answering?.requests ?? [],
    grants: answering ? standingGrants(answering) : [],
  });
}

function connectionOf({ phase, daemon, external }: StatusSources): CoreStatus['connection'] {
  switch (phase) {
    case 'idle':
    case 'unpaired':
    case 'disposed':
      return 'not_set_up';
    case 'starting':
      return 'connecting';
    case 'running':
      return connectionWhen(daemon?.connected);
    case 'attached':
      return connectionWhen(external?.online);
    case 'failed':
    case 'stopping':
      return 'offline';
  }
}

function connectionWhen(online: boolean | undefined): CoreStatus['connection'] {
  if (online === undefined) return 'connecting';
  return online ? 'online' : 'offline';
}

function standingGrants({ grants, workspaces }: DaemonStatus): StandingGrant[] {
  return grants.flatMap(({ workspaceId, ...grant }) => {
    const folder = workspaces.find(({ id }) => id === workspaceId)?.path;
    return folder === undefined ? [] : { ...grant, folder };
  });
}
