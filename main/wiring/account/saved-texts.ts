/**
 * Pages keep a text until they hear that it is saved. By then the page may be gone, and the next one would bring
 * the text back over what has become of it since. So the core lets go of it as well, as part of the write.
 */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { recordOf } from '../../base/values/stored-values.ts';
import type { PageRequest } from '../../bridge/handler.ts';
import type { RequestRegistry } from '../../bridge/switchboard.ts';

type SavedBy = (given: unknown, more: unknown) => [place: string, text: unknown];

/** What each request saves, and the place where pages keep it until then. */
const SAVED: ReadonlyMap<string, SavedBy> = new Map<string, SavedBy>([
  ['library.editYourNotes', (id, text) => [`own-notes:${id}`, text]],
  ['people.update', (id, change) => [`person-notes:${id}`, orEmptied(recordOf(change).notes)]],
  ['automations.create', (input) => ['refused-automation:', recordOf(input).prompt]],
  ['automations.update', (id, change) => [`automation-instructions:${id}`, recordOf(change).prompt]],
  ['account.instructions.set', (card, text) => [`instructions:${card}`, text]],
  ['account.vocabulary.add', (word) => [`vocabulary:${word}`, word]],
]);

/** A change of something else has no text. */
const orEmptied = (notes: unknown) => (notes === null ? '' : notes);

interface SavedTextsDeps {
  api: Pick<QuarroApi, 'counted'>;
  drafts: { letGo: (place: string, text: unknown) => Promise<unknown> };
}

export function lettingGoOfSaved(
  registry: RequestRegistry,
  { api, drafts }: SavedTextsDeps,
): RequestRegistry {
  return {
    handle(channel, listener) {
      const savedBy = SAVED.get(channel);
      if (!savedBy) return registry.handle(channel, listener);
      const save = async (request: PageRequest, given: unknown, more: unknown) => {
        const answer = await listener(request, given, more);
        const [place, text] = savedBy(given, more);
        if (text !== undefined && recordOf(answer).ok !== false)
          await drafts.letGo(place, text).catch(() => {});
        return answer;
      };
      // A quit waits for both.
      registry.handle(channel, (request, given, more) => api.counted(save(request, given, more)));
    },
  };
}
