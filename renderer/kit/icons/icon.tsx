import { useCallback, useId } from 'react';
import './icon.css';
import { ICONS, type PictureName } from './icons.ts';
import { withOwnIds } from './own-ids.ts';

/**
 * A picture in the colour of the text around it. It says nothing to assistive technology: the control around it
 * has the name.
 */
export function Icon({ name, className }: { name: PictureName; className?: string }) {
  const instance = useId();
  const draw = useCallback(
    (place: HTMLElement | null) => place?.replaceChildren(pictureOf(name, instance)),
    [name, instance],
  );
  return <span ref={draw} className={className ? `icon ${className}` : 'icon'} aria-hidden="true" />;
}

/** A feed opens with hundreds of pictures, and copying one takes a fraction of what reading its markup does. */
const parsed = new Map<PictureName, Node>();

function pictureOf(name: PictureName, instance: string): Node {
  const markup = withOwnIds(ICONS[name], instance);
  if (markup !== ICONS[name]) return parse(markup);
  const picture = parsed.get(name) ?? parse(markup);
  parsed.set(name, picture);
  return picture.cloneNode(true);
}

function parse(markup: string): Node {
  return document.createRange().createContextualFragment(markup);
}
