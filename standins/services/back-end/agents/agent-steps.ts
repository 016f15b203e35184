/** The steps that an agent shows for a message, and what it has to ask before some of them. */
import { createHash } from 'node:crypto';
import { normalizeLine } from '../../../../main/base/values/text.ts';
import type { AgentRequest } from '../../../../main/conversation/events/agent-request.ts';
import type { ToolCall, ToolItem } from '../../../../main/conversation/events/turn-item.ts';

/** An agent asks before it sends something away or installs it. */
const LEAVES_THE_COMPUTER = /\b(?:push|publish|deploy|install|release)\b/i;

/**
 * Gives startTurn the whole script of a turn in advance. The items are then revealed one by one,
 * and until the turn completes only the reply's first paragraph shows, so the blank line after it
 * matters.
 */
export function itemsOf(text: string, isReview: boolean): { items: ToolItem[]; reply: string } {
  const task = normalizeLine(text) || 'Look into it';
  const read: ToolCall = {
    toolKind: 'read',
    title: 'Read docs/README.md',
    locations: ['docs/README.md'],
    folder: '',
  };
  const test: ToolCall = {
    toolKind: 'execute',
    title: 'Ran npm test',
    folder: '',
    content: [
      { terminal: { tail: ' Test Files  12 passed (12)\n      Tests  87 passed (87)', exitCode: 0 } },
    ],
  };
  // A review has no edit step, so there is no diff to count and nothing for an undo to put back.
  if (isReview) {
    return {
      items: [read, test].map(toItem),
      reply: `I’m reading the changes first.

I found nothing that would break. Two things are worth a second look:

- \`src/export.ts\` builds the whole file in memory; a long transcript could take a few hundred megabytes.
- The new test covers the header row only. One with a comma inside a field would have caught the last bug.`,
    };
  }
  // The one step with a diff, which changedFiles counts as one file. The hunk header fits its
  // lines: three old ones plus the added task make four.
  const note: ToolCall = {
    toolKind: 'edit',
    title: 'Edited docs/TODO.md',
    locations: ['docs/TODO.md'],
    folder: '',
    content: [
      {
        diff: {
          path: 'docs/TODO.md',
          diff: `@@ -1,3 +1,4 @@\n # To do\n \n+- [x] ${task}\n - [ ] Write the release notes\n`,
          added: 1,
          removed: 0,
        },
      },
    ],
  };
  return {
    items: [read, note, test].map(toItem),
    reply: `I’ll look at how this is written down first.

Done. I ticked it off in \`docs/TODO.md\`, and all 87 tests still pass.`,
  };
}

/**
 * Ids count from one, so three steps are step-1 to step-3. All are marked completed here; the step
 * under way is shown as in progress when the turn is written.
 */
function toItem(tool: ToolCall, place: number): ToolItem {
  return { id: `step-${place + 1}`, type: 'tool', status: 'completed', tool };
}

export function leaveToAsk(
  text: string,
  mode: string | undefined,
  conversationId: string,
  taskId: string,
): AgentRequest | undefined {
  const isPlan = mode === 'plan';
  // Plan mode asks every time. Otherwise a whole word must match in any case: "Publish it" asks,
  // "published" does not.
  if (!isPlan && !LEAVES_THE_COMPUTER.test(text)) return undefined;
  const payload = isPlan
    ? `1. Read what is there\n2. ${normalizeLine(text)}\n3. Run the tests`
    : 'git push origin main';
  // The id follows from the task, so a turn has one request at most. An answer whose option is of
  // kind deny stops the turn; the other lets it go on.
  return {
    id: `request-${taskId}`,
    conversationId,
    taskId,
    kind: isPlan ? 'plan' : 'permission',
    title: isPlan ? 'Work by this plan?' : 'Run a command that reaches the network?',
    payload,
    ...(!isPlan && { command: true }),
    payloadHash: createHash('sha256').update(payload).digest('hex'),
    options: [
      { id: 'allow', label: isPlan ? 'Start' : 'Allow once', kind: 'allow_once' },
      { id: 'deny', label: isPlan ? 'Not now' : 'Don’t allow', kind: 'deny' },
    ],
  };
}
