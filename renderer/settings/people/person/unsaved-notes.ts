import { createUnsavedTexts } from '../../../kit/page/unsaved-texts.ts';

export const {
  kind: unsavedPersonNotes,
  drop: dropPersonNotes,
  save: savePersonNotes,
  left: leftPersonNotes,
} = createUnsavedTexts('person-notes');
