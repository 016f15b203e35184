/*
 * Draws the icon families as sheets of captioned pictures, with a few ring thumbs and an avatar
 * beside them. Each family is imported as a whole module and its export names are taken as icon
 * names, so a new icon shows up without a change here.
 */
import * as actions from '../kit/icons/actions.ts';
import * as fileKinds from '../kit/icons/file-kinds.ts';
import * as gestures from '../kit/icons/gestures.ts';
import { Icon } from '../kit/icons/icon.tsx';
import { ICONS, type PictureName } from '../kit/icons/icons.ts';
import * as marks from '../kit/icons/marks.ts';
import * as media from '../kit/icons/media.ts';
import * as sections from '../kit/icons/sections.ts';
import * as signs from '../kit/icons/signs.ts';
import { UserAvatar } from '../kit/marks/user-avatar.tsx';
import { RingThumb } from '../kit/ring/ring-thumb.tsx';
import type { Specimens } from './frame/groups.ts';
import styles from './icons.module.css';

/**
 * A family module may export things other than pictures. Only names that are also keys of `ICONS`
 * pass, and the type guard lets them go to `Icon` as they are.
 */
const isPicture = (name: string): name is PictureName => name in ICONS;

/** Each at the sizes of a menu, a row and a card. */
const sheetOf = (family: object) => () => (
  <div className={styles.sheet}>
    {Object.keys(family)
      .filter(isPicture)
      .map((name) => (
        <figure key={name}>
          <div>
            <Icon name={name} className={styles.small} />
            <Icon name={name} />
            <Icon name={name} className={styles.large} />
          </div>
          <figcaption>{name}</figcaption>
        </figure>
      ))}
  </div>
);

/**
 * `sheetOf` runs once for each family here, not during rendering, so the components it returns
 * stay the same.
 */
export const specimens: Specimens = {
  Sections: sheetOf(sections),
  Marks: sheetOf(marks),
  Actions: sheetOf(actions),
  'Sound and notes': sheetOf(media),
  Signs: sheetOf(signs),
  'Kinds of files': sheetOf(fileKinds),
  'Ring gestures': sheetOf(gestures),
  'The ring': () => [28, 32, 40].map((size) => <RingThumb key={size} size={size} />),
  'A person without a picture': () => <UserAvatar />,
};
