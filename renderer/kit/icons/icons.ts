import * as actions from './actions.ts';
import * as fileKinds from './file-kinds.ts';
import * as gestures from './gestures.ts';
import * as marks from './marks.ts';
import * as media from './media.ts';
import * as sections from './sections.ts';
import * as signs from './signs.ts';

/** Every picture by its name, as the markup that draws it in the box and the text colour around it. */
export const ICONS = { ...sections, ...marks, ...actions, ...media, ...signs, ...fileKinds, ...gestures };

export type PictureName = keyof typeof ICONS;
