import { Icon } from '../kit/icon.tsx';
import { ICONS, type PictureName } from '../kit/icons.ts';
import * as actions from '../kit/pictures/actions.ts';
import * as fileKinds from '../kit/pictures/file-kinds.ts';
import * as gestures from '../kit/pictures/gestures.ts';
import * as marks from '../kit/pictures/marks.ts';
import * as media from '../kit/pictures/media.ts';
import * as sections from '../kit/pictures/sections.ts';
import * as signs from '../kit/pictures/signs.ts';
import { RingThumb } from '../kit/ring/ring-thumb.tsx';
import { UserAvatar } from '../kit/user-avatar.tsx';
import type { Specimens } from './frame/groups.ts';
import styles from './icons.module.css';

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
