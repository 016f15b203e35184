import { filledText, present, recordOf } from '../../base/values/stored-values.ts';

/** What an agent is asked to review. */
export type ReviewTarget =
  | { type: 'uncommittedChanges' }
  | { type: 'baseBranch'; branch: string }
  | { type: 'commit'; sha: string; title?: string }
  | { type: 'custom'; instructions: string };

export function reviewOf(value: unknown): ReviewTarget | undefined {
  const target = recordOf(value);
  const branch = filledText(target.branch);
  const sha = filledText(target.sha);
  const instructions = filledText(target.instructions);
  if (target.type === 'uncommittedChanges') return { type: target.type };
  if (target.type === 'baseBranch' && branch) return { type: target.type, branch };
  if (target.type === 'commit' && sha) {
    return present({ type: target.type, sha, title: filledText(target.title) });
  }
  return target.type === 'custom' && instructions ? { type: target.type, instructions } : undefined;
}
