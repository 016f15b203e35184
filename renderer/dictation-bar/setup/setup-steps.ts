/** What a person has to allow before the first dictation, and when they are asked to. */
import type { DictationPermissions } from '../../../main/dictation/dictation-permissions.ts';
import type { SteadyState } from '../bridge-state.ts';

const SETUP_ORDER = ['microphone', 'accessibility'] as const;
export type SetupPermission = (typeof SETUP_ORDER)[number];

export type StepStatus = 'done' | 'now' | 'wait';

export interface SetupStep {
  name: SetupPermission | 'try';
  status: StepStatus;
  denied: boolean;
}

export function needsSetup(permissions: DictationPermissions | null): boolean {
  return permissions !== null && SETUP_ORDER.some((name) => permissions[name] !== 'granted');
}

export function setupSteps(permissions: DictationPermissions, tried: boolean): SetupStep[] {
  const names = [...SETUP_ORDER, 'try'] as const;
  const isDone = (name: SetupStep['name']) => (name === 'try' ? tried : permissions[name] === 'granted');
  const current = names.find((name) => !isDone(name));
  return names.map((name) => ({
    name,
    status: stepStatus(isDone(name), name === current),
    denied: name !== 'try' && permissions[name] === 'denied',
  }));
}

export function stepStatus(isDone: boolean, isCurrent: boolean): StepStatus {
  if (isDone) return 'done';
  return isCurrent ? 'now' : 'wait';
}

/** When a dictation begins that can't work, or has just failed for a missing permission. */
export function opensSetup(
  before: SteadyState,
  after: SteadyState,
  permissions: DictationPermissions | null,
): boolean {
  // A ring has a microphone of its own.
  if (after.source === 'ring' && permissions?.accessibility === 'granted') return false;
  if (!needsSetup(permissions)) return false;
  if (before.phase === 'idle' && after.phase === 'listening') return true;
  const kind = after.notice?.kind;
  return (kind === 'micPermission' || kind === 'accessibility') && before.notice?.kind !== kind;
}
