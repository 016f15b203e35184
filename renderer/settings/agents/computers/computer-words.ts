/*
 * Builds the line that tells a computer's system and its present state.
 */
import type { AgentsComputer } from '../../../../main/agents/computer/agents-status.ts';
import { dotted } from '../../../../main/base/values/text.ts';
import { formatAgo } from '../../../kit/formats/time.ts';
import { t } from '../../../kit/translator.ts';

const SYSTEMS = new Map([
  ['win32', 'Windows'],
  ['darwin', 'macOS'],
]);

/** What system it has, and how it stands. */
export function computerLine(computer: AgentsComputer, isThis: boolean): string {
  // An unknown or missing platform gives undefined, and the line then has the state alone.
  const system = SYSTEMS.get(computer.platform ?? '');
  return dotted(system, standingOf(computer, isThis));
}

function standingOf({ signingOut, asleep, online, lastSeenAt }: AgentsComputer, isThis: boolean): string {
  const when = formatAgo(lastSeenAt);
  // The first match wins, so the order matters: a computer that is asleep and online reads as
  // asleep, and one signing out says so even if it is this one.
  if (signingOut) return t('agents.signing-out');
  if (isThis) return t('agents.this-computer');
  if (asleep) return when ? t('agents.asleep-last-online', { when }) : t('agents.asleep');
  if (online) return t('agents.online');
  return when ? t('agents.last-online', { when }) : t('agents.offline');
}
