/** What a browser shows while a connector is being connected, and the connectors' pictures. */
import { CONNECTORS } from './back-end/account/connector-catalog.ts';
import type { BackEnd } from './back-end/back-end.ts';
import { page } from './server/browser-page.ts';
import { createRouter, Refusal, type Router } from './server/router.ts';

export function createConnectPages(visit: BackEnd['visit']): Router {
  const router = createRouter((status) =>
    page('This link is over', '<p>Start again from Noriva.</p>', status),
  );

  router.route('GET', '/logos/{slug}', (_request, parameter) => {
    const { name, colour } = offerOf(parameter('slug'));
    return new Response(logo(name, colour), { headers: { 'content-type': 'image/svg+xml' } });
  });

  router.route('GET', '/{slug}/{personId}/{connectionId}', (_request, parameter) => {
    const { name } = offerOf(parameter('slug'));
    return page(
      `Let Noriva use ${name}`,
      '<p>It may read and write in your name. You can end this at any time.</p><form method="post"><button>Allow</button></form>',
    );
  });

  router.route('POST', '/{slug}/{personId}/{connectionId}', (_request, parameter) => {
    const { slug, name } = offerOf(parameter('slug'));
    visit(parameter('personId'), ({ account, person }) => {
      const connection = account.connections[slug]?.find(({ id }) => id === parameter('connectionId'));
      if (!connection) throw new Refusal(404, 'connection_not_found');
      connection.state = 'connected';
      connection.label ||= person.email;
    });
    return page(`${name} is connected`, '<p>You can close this page and go back to Noriva.</p>');
  });

  return router;
}

function offerOf(slug: string) {
  const offer = CONNECTORS.find((each) => each.slug === slug);
  if (!offer) throw new Refusal(404, 'connector_not_found');
  return offer;
}

function logo(name: string, colour: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64">
<rect width="64" height="64" rx="14" fill="${colour}"/>
<text x="32" y="44" text-anchor="middle" font-family="sans-serif" font-size="34" font-weight="600" fill="#fff">${name.charAt(0)}</text>
</svg>`;
}
