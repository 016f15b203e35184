/**
 * Taking over what another AI knows of the user: its answer is sorted by the back end, looked over by the user, and then
 * added. An addition that stops on its way goes on where it stopped.
 */
import type { BridgeObject } from '../../../../main/bridge/tables/bridge-object.ts';
import type {
  ImportAddResult,
  ImportLines,
  ImportPreview,
  ImportSource,
} from '../../../../main/library/settings/ai-memory.ts';
import { createStore } from '../../../kit/data/store.ts';
import { t } from '../../../kit/translator.ts';
import { looksCutOff } from './import-answer.ts';
import { importLines, portionsOf } from './import-portions.ts';

interface ImportBridge {
  account: { memory: Pick<BridgeObject['account']['memory'], 'previewImport' | 'addImported'> };
}

export interface ImportReview extends ImportPreview {
  /** The answer doesn't end as it was asked to. */
  cutOff: boolean;
}

/** What has arrived, over all attempts. Of the rules and words also those that were refused: asking again won't help. */
interface Landed {
  facts: ReadonlySet<string>;
  rules: ReadonlySet<string>;
  words: ReadonlySet<string>;
  /** The words that transcription has no use or no room for. */
  refusedWords: number;
  /** The rules that the instructions have no room for. */
  leftRules: readonly string[];
}

export interface ImportingState {
  source: ImportSource;
  answer: string;
  step: 'paste' | 'sorting' | 'review' | 'done';
  problem?: string;
  review?: ImportReview;
  /** By their texts. */
  unticked: ReadonlySet<string>;
  withRules: boolean;
  withWords: boolean;
  adding: boolean;
  landed: Landed;
}

export type Importing = ReturnType<typeof createImporting>;

export function createImporting({ account: { memory } }: ImportBridge) {
  const state = createStore<ImportingState>({
    source: 'chatgpt',
    answer: '',
    step: 'paste',
    unticked: new Set(),
    withRules: true,
    withWords: true,
    adding: false,
    landed: { facts: new Set(), rules: new Set(), words: new Set(), refusedWords: 0, leftRules: [] },
  });
  const change = (changed: Partial<ImportingState>) => state.set({ ...state.get(), ...changed });

  async function sort() {
    const { source, answer } = state.get();
    change({ step: 'sorting', problem: undefined });
    const sorted = await memory
      .previewImport({ source, text: answer })
      .then((result) => (result.ok ? { ...result, value: readable(result.value) } : result))
      .catch(() => ({ ok: false as const, code: 'unavailable' }));
    if (sorted.ok)
      change({ step: 'review', review: { ...sorted.value, cutOff: looksCutOff(answer, source) } });
    // A refusal without a reason of its own means that the account shares nothing with an AI.
    else
      change({
        step: 'paste',
        problem: t(sorted.code === 'HTTP_403' ? 'memory.import.consent-off' : 'memory.import.read-failed'),
      });
  }

  function land(sent: ImportLines, added: ImportAddResult) {
    const { landed } = state.get();
    change({
      landed: {
        facts: added.about ? new Set([...landed.facts, ...sent.about]) : landed.facts,
        rules: added.instructions ? new Set([...landed.rules, ...sent.instructions]) : landed.rules,
        words: new Set([...landed.words, ...added.terms]),
        refusedWords: landed.refusedWords + added.skipped,
        leftRules: [...landed.leftRules, ...added.skippedInstructions],
      },
    });
  }

  async function add() {
    const { review, adding } = state.get();
    if (!review || adding) return;
    change({ adding: true, problem: undefined });
    const failure = await addAll(review);
    if (failure) {
      const isChanged = failure === 'changed';
      change({ problem: t(isChanged ? 'memory.changed-try-again' : 'memory.add-failed') });
    } else change({ step: 'done' });
    change({ adding: false });
  }

  async function addAll(review: ImportReview): Promise<ImportAddResult['failure']> {
    const { landed, unticked, withRules, withWords } = state.get();
    const missing = (texts: readonly string[], there: ReadonlySet<string>) =>
      texts.filter((text) => !there.has(text));
    const portions = portionsOf({
      about: missing(missing(review.about, unticked), landed.facts),
      instructions: withRules ? missing(review.instructions, landed.rules) : [],
      vocabulary: withWords ? missing(review.vocabulary, landed.words) : [],
    });
    for (const portion of portions) {
      const added = await memory.addImported(portion).catch(() => undefined);
      if (!added) return 'unavailable';
      land(portion, added);
      if (added.failure) return added.failure;
    }
    return undefined;
  }

  return {
    state,
    sort,
    add,
    choose: (source: ImportSource) => change({ source }),
    type: (answer: string) => change({ answer }),
    tick(ticked: boolean, fact: string) {
      const unticked = new Set(state.get().unticked);
      if (ticked) unticked.delete(fact);
      else unticked.add(fact);
      change({ unticked });
    },
    takeRules: (withRules: boolean) => change({ withRules }),
    takeWords: (withWords: boolean) => change({ withWords }),
  };
}

function readable(found: ImportPreview): ImportPreview {
  return {
    ...found,
    about: importLines(found.about),
    instructions: importLines(found.instructions),
    vocabulary: importLines(found.vocabulary),
  };
}
