import { Icon } from '../icons/icon.tsx';

/** The product's mark where it stands for the product's name. */
export function NorivaMark() {
  return (
    <span role="img" aria-label="Noriva">
      <Icon name="norivaRing" />
    </span>
  );
}
