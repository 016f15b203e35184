import { useId, useMemo } from 'react';
import './icon.css';
import { ICONS, type PictureName } from './icons.ts';
import { withOwnIds } from './own-ids.ts';

/**
 * A picture in the colour of the text around it. It says nothing to assistive technology: the control around it
 * has the name.
 */
export function Icon({ name, className }: { name: PictureName; className?: string }) {
  const instance = useId();
  const markup = useMemo(() => ({ __html: withOwnIds(ICONS[name], instance) }), [name, instance]);
  return (
    <span
      className={className ? `icon ${className}` : 'icon'}
      aria-hidden="true"
      // biome-ignore lint/security/noDangerouslySetInnerHtml: the pictures are this product's own
      dangerouslySetInnerHTML={markup}
    />
  );
}
