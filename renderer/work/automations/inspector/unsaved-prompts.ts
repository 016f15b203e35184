import { createUnsavedTexts } from '../../../kit/page/unsaved-texts.ts';

export const {
  kind: unsavedPrompts,
  forget: forgetPrompts,
  drop: dropPrompt,
  save: savePrompt,
  left: leftPrompt,
} = createUnsavedTexts('automation-instructions');
