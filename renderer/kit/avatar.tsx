import styles from './avatar.module.css';
import { initialsOf } from './initials.ts';

interface AvatarProps {
  /** The person's name, or what stands for it. */
  name: string;
  picture?: string;
  size?: 'small' | 'large';
}

/** A person's picture, or their initials. The name stands beside it, so it says nothing of its own. */
export function Avatar({ name, picture, size = 'small' }: AvatarProps) {
  return (
    <span className={styles.avatar} data-size={size} aria-hidden="true">
      {picture ? <img src={picture} alt="" draggable={false} /> : initialsOf(name)}
    </span>
  );
}
