/** Names may be nested without end; what is shown of them isn't. */
const MOST = 24;

/** What an entry is called in its folder, and how deep that lies. */
export function placeOf(name: string): { last: string; depth: number } {
  const folders = name.replace(/\/$/, '').split('/');
  const last = folders.pop() || name;
  return { last, depth: Math.min(folders.length, MOST) };
}
