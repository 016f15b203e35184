/** By card. Somebody may look something up amid them, so they are kept as they are written. */
import { createUnsavedTexts } from '../../../kit/page/unsaved-texts.ts';

export const {
  kind: unsavedInstructions,
  drop: dropInstructions,
  write: writeInstructions,
  save: saveInstructions,
  left: leftInstructions,
} = createUnsavedTexts('instructions');
