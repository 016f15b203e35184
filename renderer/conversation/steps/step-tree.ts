/** A turn's steps, each under the step that started it. */
import type { UndoneChanges } from '../../../main/conversation/events/agent-turn.ts';
import type { ReplyStep } from '../../../main/conversation/steps/reply-step.ts';
import { t } from '../../kit/translator.ts';

export interface StepNode {
  step: ReplyStep;
  children: StepNode[];
}

/**
 * All nodes exist before any is linked, so a step may stand before its parent in the list. Roots
 * and children keep the order of `steps`.
 */
export function stepTree(steps: readonly ReplyStep[]): StepNode[] {
  const nodes = steps.map((step): StepNode => ({ step, children: [] }));
  // The key type admits undefined so that a missing `parentId` can be looked up as it is.
  const byId = new Map<string | undefined, StepNode>(nodes.map((node) => [node.step.id, node]));
  const roots: StepNode[] = [];
  for (const node of nodes) {
    const parent = byId.get(node.step.parentId);
    // A step that names itself, or a parent outside the list, becomes a root.
    (parent && parent !== node ? parent.children : roots).push(node);
  }
  return roots;
}

/** The step is words that were steered into the turn. */
export function isYou({ step }: StepNode): boolean {
  return step.you === true;
}

export function stepCount(count: number): string {
  return t('work.ask.steps', { count });
}

export function undoneStep(undone: UndoneChanges | undefined): StepNode | undefined {
  if (!undone) return undefined;
  const title = t(undone.byEarlier ? 'agent.undo.by-earlier' : 'agent.undo.by-you');
  const detail = t('agent.undo.restored', { count: undone.files });
  return { step: { id: 'undone', status: 'done', title, detail }, children: [] };
}

/**
 * Steps are compared by identity, so a rebuilt step with equal values counts as different. A
 * missing `other` already fails at the step, before its children are read.
 */
export function sameNode(one: StepNode, other: StepNode | undefined): boolean {
  return (
    one.step === other?.step &&
    one.children.length === other.children.length &&
    one.children.every((child, place) => sameNode(child, other.children[place]))
  );
}
