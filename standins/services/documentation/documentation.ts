/** The documentation site: the guide that the application shows to somebody signed in, and the feed of its releases. */
import { fullName } from '../../../main/account/profile/provider-profile.ts';
import { escaped, pageHead } from '../../markup.ts';
import { encodePng } from '../../png.ts';
import { createRouter, Refusal, type Router } from '../server/router.ts';
import type { WhoAsks } from '../sign-in/people.ts';
import { GUIDE_PAGES, type GuidePage, RELEASES } from './documentation-texts.ts';

export function createDocumentation(whoAsks: WhoAsks): Router {
  const router = createRouter((status) => new Response('There is no such page.', { status }));

  function guidePage(request: Request, page: GuidePage | undefined): Response {
    if (!page) throw new Refusal(404, 'no_such_page');
    const reader = whoAsks(request);
    const text = layOut(page, reader && fullName(reader.firstName, reader.lastName));
    return new Response(text, { headers: { 'content-type': 'text/html; charset=utf-8' } });
  }

  router.route('GET', '/app/releases.json', () => Response.json({ schema: 1, releases: RELEASES }));
  router.route(
    'GET',
    '/app/notes',
    () => new Response(null, { status: 302, headers: { location: 'recordings' } }),
  );
  router.route(
    'GET',
    '/app/plans',
    () => new Response(null, { status: 302, headers: { location: 'https://noriva.example/plans' } }),
  );
  router.route('GET', '/app/', (request) => guidePage(request, GUIDE_PAGES[0]));
  router.route('GET', '/app/{page}', (request, parameter) =>
    guidePage(
      request,
      GUIDE_PAGES.find(({ path }) => path === parameter('page')),
    ),
  );
  router.route('GET', '/whats-new', (request) =>
    guidePage(request, { path: '', title: 'What’s new', body: '<p>Every release, with pictures.</p>' }),
  );
  router.route('GET', '/images/{name}', () => {
    return new Response(new Uint8Array(banner()), { headers: { 'content-type': 'image/png' } });
  });

  return router;
}

function layOut({ title, body }: GuidePage, reader?: string): string {
  const links = GUIDE_PAGES.map((page) => `<li><a href="/app/${page.path}">${page.title}</a></li>`);
  return `${pageHead(title)}
<style>
  body { display: grid; grid-template-columns: minmax(140px, 200px) minmax(0, 640px); gap: 48px; padding: 48px;
    font-size: 16px; line-height: 1.6; }
  nav { font-size: 14px; }
  ul { margin: 0; padding: 0; list-style: none; }
  h1 { margin-top: 0; line-height: 1.2; }
</style>
<nav><ul>${links.join('')}</ul><p>${reader ? `Signed in as ${escaped(reader)}` : 'Not signed in'}</p></nav>
<main><h1>${title}</h1>${body}</main>
</html>`;
}

/** A picture for a release: an evening sky. */
function banner(): Buffer {
  const [width, height] = [640, 320];
  const data = Uint8Array.from({ length: width * height * 4 }, (_, place) => {
    const depth = place / (width * height * 4);
    return [250 - 150 * depth, 190 - 100 * depth, 150 + 30 * depth, 255][place % 4] ?? 0;
  });
  return encodePng({ width, height, data });
}
