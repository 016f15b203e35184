import type { ComponentType } from 'react';

/** Each specimen by its name, as a component: it may hold state, so that what it shows can be used. */
export type Specimens = Record<string, ComponentType>;

/** A group is a file beside the page, which exports its `specimens`. Only the chosen one is loaded. */
const files = import.meta.glob<Specimens>('../*.tsx', { import: 'specimens' });

export const GROUPS = Object.keys(files)
  .map((file) => file.slice('../'.length, -'.tsx'.length))
  .sort();

export function titleOf(group: string): string {
  const words = group.replaceAll('-', ' ');
  return words.charAt(0).toUpperCase() + words.slice(1);
}

export async function readGroup(group: string): Promise<Specimens> {
  const file = files[`../${group}.tsx`];
  return file ? await file() : {};
}
