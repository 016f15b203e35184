/**
 * The parts of a list whose rows hold buttons. A list box may hold nothing but words, so to assistive technology such
 * a list is a grid: its element bears the grid role, and the rows are those of `rows.module.css` all the same.
 */
import type { ComponentProps } from 'react';

export function GridGroup(props: ComponentProps<'div'>) {
  // biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout
  return <div {...props} role="rowgroup" />;
}

/** Give it its id in `data-row-id`. */
export function GridRow(props: ComponentProps<'div'>) {
  // biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout
  return <div tabIndex={0} {...props} role="row" />;
}

export function GridCell(props: ComponentProps<'div'>) {
  // biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout
  return <div {...props} role="gridcell" tabIndex={-1} />;
}
