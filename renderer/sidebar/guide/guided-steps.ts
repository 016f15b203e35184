/** The first things to try, and how far the user has come with them. */
import type { TextKey } from '../../../catalogs/translator.ts';
import type { LearnStep } from '../../../main/shell/onboarding/learn-state.ts';

/** Not stored: they are true of this computer, or not. */
export type ComputerStep = 'connect' | 'folders';
export type GuidedStep = Exclude<LearnStep, 'agent'> | ComputerStep;

export interface GuidedGroup {
  title: TextKey;
  steps: readonly GuidedStep[];
}

const PHONE: GuidedGroup = { title: 'learn-desktop.group.phone', steps: ['ask', 'todo'] };
const MEETINGS: GuidedGroup = { title: 'learn-desktop.group.meetings', steps: ['meeting', 'meetingAsk'] };
const AGENTS: GuidedGroup = { title: 'learn-desktop.group.agents', steps: ['connect', 'folders', 'handOff'] };

export function guidedGroups(meetings: boolean): GuidedGroup[] {
  return meetings ? [PHONE, MEETINGS, AGENTS] : [PHONE, AGENTS];
}

export interface Progress {
  done: GuidedStep[];
  total: number;
  /** None once all is done. */
  next?: GuidedStep;
}

export function progressOf(
  groups: readonly GuidedGroup[],
  met: readonly (LearnStep | ComputerStep)[],
): Progress {
  const steps = groups.flatMap((group) => group.steps);
  return {
    done: steps.filter((step) => met.includes(step)),
    total: steps.length,
    next: steps.find((step) => !met.includes(step)),
  };
}
