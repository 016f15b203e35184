/**
 * What a text is drawn with besides its own words: whether times can be played, what its items are called, which
 * files it may name. The parser hands an environment from rule to rule, and this travels under it.
 */
import type { Env } from 'markdown-it';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';
import type { NamedOutput } from '../files/output-named.ts';
import type { GuideTarget } from '../guide/guide-targets.ts';
import type { LinkDefinitions } from '../notes/code-lines.ts';
import { referenceCaption } from '../references/captions.ts';
import type { LinkChip } from './link-apps.ts';
import type { PreviewBase } from './preview-images.ts';

export interface Surroundings {
  /** Tells the pictures of one drawn text from those of another. */
  instance: string;
  nameOf: (reference: ItemReference) => string;
  isGone: (reference: ItemReference) => boolean;
  /** The recording can be played from a moment. */
  seeks?: boolean;
  /** The clock times at which somebody spoke, as `clockKey` writes them. */
  citedTimes?: ReadonlySet<string>;
  outputs?: readonly NamedOutput[];
  chipOf?: (address: string) => LinkChip | undefined;
  targetOf?: (address: string) => GuideTarget | undefined;
  preview?: PreviewBase;
}

/** A text by itself. */
const PLAIN: Surroundings = { instance: '', nameOf: referenceCaption, isGone: () => false };

const surroundings = new WeakMap<Env, Surroundings>();

export function envWith(given: Surroundings, definitions: LinkDefinitions): Env {
  const env = { references: { ...definitions } };
  surroundings.set(env, given);
  return env;
}

export function surroundingsOf(env: Env = {}): Surroundings {
  return surroundings.get(env) ?? PLAIN;
}
