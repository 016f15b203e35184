import styles from './avatar.module.css';
import { initialsOf } from './initials.ts';
import { UserAvatar } from './user-avatar.tsx';

interface AvatarProps {
  /** The person's name, or what stands for it. */
  name: string;
  picture?: string;
  /** `line` stands in a line of text. */
  size?: 'line' | 'small' | 'large';
}

/** A person's picture, their initials, or anybody's picture. The name stands beside it. */
export function Avatar({ name, picture, size = 'small' }: AvatarProps) {
  return (
    <span className={styles.avatar} data-size={size} aria-hidden="true">
      {picture ? <img src={picture} alt="" draggable={false} /> : initialsOf(name) || <UserAvatar />}
    </span>
  );
}
