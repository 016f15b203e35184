/** The documentation site: where it stands, and what names a page of the user guide on it. */
import type { EnvironmentName } from '../../account/build-settings.ts';

const PRODUCTION = 'https://docs.noriva.example';
const DEVELOPMENT = 'https://docs.dev.noriva.example';

/** One for each deployment. A reply may name any of them, whichever the application works against. */
export const GUIDE_ORIGINS: readonly string[] = [
  PRODUCTION,
  'https://docs.staging.noriva.example',
  DEVELOPMENT,
];

/** What the application itself reads. Until a release, its texts are only on the site of the developers. */
export const DOCS_ORIGIN: Readonly<Record<EnvironmentName, string>> = {
  prod: PRODUCTION,
  staging: DEVELOPMENT,
  dev: DEVELOPMENT,
};

const GUIDE_PAGE = /^\/app(\/[a-z0-9-]*)?(#[\w-]+)?$/;
const DEFAULT_GUIDE_PATH = '/app/#on-your-computer';

/** The path of a guide page with its anchor, in its one form; nothing for any other value. */
export function guidePage(path: unknown): string | undefined {
  const found = typeof path === 'string' ? GUIDE_PAGE.exec(path) : null;
  return found ? `/app${found[1] ?? '/'}${found[2] ?? ''}` : undefined;
}

export function guidePageOf(address: string): string | undefined {
  const url = URL.parse(address);
  return url && GUIDE_ORIGINS.includes(url.origin) ? guidePage(url.pathname + url.hash) : undefined;
}

/** The address of a page, or of the guide's beginning where the path is none of its pages. */
export function guideUrl(origin: string, path: unknown): string {
  return origin + (guidePage(path) ?? DEFAULT_GUIDE_PATH);
}

/** Whether an address belongs to the guide, which is only a part of its site. */
export function inGuide(address: string, origin: string): boolean {
  const url = URL.parse(address);
  return url?.origin === origin && /^\/app(?:\/|$)/.test(url.pathname);
}
