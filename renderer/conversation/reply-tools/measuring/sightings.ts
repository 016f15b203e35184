/** What one result has told of being seen. Each thing is told once, with the time at which it first happened. */
import type { CapturedObservation, CoreUsageFacts } from '../../../kit/data/core-usage.ts';

type VisibleFacts = Extract<CoreUsageFacts, { kind: 'visible' }>;

export interface ShownResult {
  resultId?: string;
  resultVersion?: string;
  resultKind: VisibleFacts['resultKind'];
  /** The result is final. */
  ready?: boolean;
  nonempty?: boolean;
  /** What is shown are the buttons that rate the result. */
  feedback?: boolean;
}

export function factsOf(result: ShownResult, platform: VisibleFacts['platform']): CoreUsageFacts[] {
  const { resultId, resultVersion, resultKind, ready = true, nonempty = true, feedback } = result;
  if (!resultId || !resultVersion || !nonempty) return [];
  const named = { resultId, resultVersion, platform };
  if (feedback) return [{ kind: 'feedback_shown', ...named }];
  const phases: VisibleFacts['phase'][] = ready ? ['first_content', 'ready_result'] : ['first_content'];
  return phases.map((phase) => ({ kind: 'visible', resultKind, phase, ...named }));
}

interface Sighting {
  observation: CapturedObservation;
  /** On its way, or saved. */
  told: boolean;
}

export function createSightings(capture: (facts: CoreUsageFacts) => CapturedObservation) {
  const kept = new Map<string, Sighting>();
  /** Whatever the sign-in: a screen doesn't outlive its account. */
  const saved = new Set<string>();

  async function tell(facts: CoreUsageFacts) {
    const what = JSON.stringify(facts);
    if (saved.has(what)) return;
    const observation = capture(facts);
    const lease = await observation.owner;
    if (!lease) return;
    const key = `${lease.generation} ${lease.owner} ${what}`;
    const sighting = kept.get(key) ?? { observation, told: false };
    kept.set(key, sighting);
    if (sighting.told) return;
    sighting.told = true;
    sighting.told = await sighting.observation.append();
    if (sighting.told) saved.add(what);
  }

  return { tell, isSaved: (facts: CoreUsageFacts) => saved.has(JSON.stringify(facts)) };
}
