import { createUnsavedTexts } from '../../../kit/page/unsaved-texts.ts';

export const {
  kind: unsavedPersonNotes,
  forget: forgetPersonNotes,
  drop: dropPersonNotes,
  save: savePersonNotes,
  left: leftPersonNotes,
} = createUnsavedTexts('person-notes', { isFollowed: true });
