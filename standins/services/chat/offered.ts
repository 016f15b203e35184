/** What the application itself offers to ask, in each of its languages. The scenes know only English. */
import { createTranslator, RESOURCES, type Translate } from '../../../catalogs/translator.ts';

const SUGGESTIONS = 'noriva-ai.suggestions';
const inEnglish = createTranslator('en-US');

const KEYS = [
  ...Object.entries(Object(textsAt(SUGGESTIONS))).flatMap(([group, texts]) =>
    Object.keys(Object(texts)).map((id) => `${SUGGESTIONS}.${group}.${id}`),
  ),
  'learn-desktop.example.ask',
  'learn-desktop.example.hand-off',
];

/** The English words of each text that is offered anywhere. */
export const OFFERED: ReadonlyMap<string, string> = new Map(
  [createTranslator('ja-JP'), createTranslator('zh-TW'), inEnglish].flatMap((t) =>
    KEYS.map((key) => [offer(t, key), offer(inEnglish, key)] as const),
  ),
);

function offer(t: Translate, key: string): string {
  return t(key, { agent: 'Claude', defaultValue: '' });
}

function textsAt(path: string): unknown {
  return path.split('.').reduce<unknown>((texts, name) => Object(texts)[name], RESOURCES['en-US']);
}
