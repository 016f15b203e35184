import picture from './user-avatar.svg';

/** Stands for a person of whom there is neither a picture nor a name. */
export function UserAvatar({ className = 'avatar' }: { className?: string }) {
  return <img className={className} src={picture} alt="" draggable={false} />;
}
