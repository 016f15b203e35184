import * as actions from './pictures/actions.ts';
import * as fileKinds from './pictures/file-kinds.ts';
import * as gestures from './pictures/gestures.ts';
import * as marks from './pictures/marks.ts';
import * as media from './pictures/media.ts';
import * as sections from './pictures/sections.ts';
import * as signs from './pictures/signs.ts';

/** Every picture by its name, as the markup that draws it in the box and the text colour around it. */
export const ICONS = { ...sections, ...marks, ...actions, ...media, ...signs, ...fileKinds, ...gestures };

export type PictureName = keyof typeof ICONS;
