/** The user guide on the web: where it stands, and what names one of its pages. */

/** One for each deployment. A reply may name any of them, whichever the application works against. */
export const GUIDE_ORIGINS: readonly string[] = [
  'https://docs.noriva.example',
  'https://docs.staging.noriva.example',
  'https://docs.dev.noriva.example',
];

const GUIDE_PAGE = /^\/app(\/[a-z0-9-]*)?(#[\w-]+)?$/;

/** The path of a guide page with its anchor, in its one form; nothing for any other value. */
export function guidePage(path: unknown): string | undefined {
  const found = typeof path === 'string' ? GUIDE_PAGE.exec(path) : null;
  return found ? `/app${found[1] ?? '/'}${found[2] ?? ''}` : undefined;
}

export function guidePageOf(address: string): string | undefined {
  const url = URL.parse(address);
  return url && GUIDE_ORIGINS.includes(url.origin) ? guidePage(url.pathname + url.hash) : undefined;
}
