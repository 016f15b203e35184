/** The update feed: the newest version for each system, and its installer. Only somebody signed in may have them. */
import { createHash } from 'node:crypto';
import { createRouter, Refusal, type Router } from '../server/router.ts';
import type { WhoAsks } from '../sign-in/people.ts';

export const UPDATE_FEED = 'https://updates.noriva.example';

export interface UpdateFeed {
  router: Router;
  /** Offers a version from now on. Without one the feed has the very first. */
  publish: (version: string) => void;
}

export function createUpdateFeed(whoAsks: WhoAsks): UpdateFeed {
  const router = createRouter((status, detail) => Response.json(detail, { status }));
  let newest = '0.0.1';

  function requireSignedIn(request: Request): void {
    if (!whoAsks(request)) throw new Refusal(401, 'unauthorized');
  }

  router.route('GET', '/{channel}', (request, parameter) => {
    requireSignedIn(request);
    const extension = parameter('channel').includes('mac') ? 'zip' : 'exe';
    return new Response(describeRelease(newest, extension), { headers: { 'content-type': 'text/yaml' } });
  });
  router.route('GET', '/installers/{file}', (request) => {
    requireSignedIn(request);
    return new Response(installer(newest));
  });

  return {
    router,
    publish(version) {
      newest = version;
    },
  };
}

/** Nothing that runs: it only has to arrive whole. */
function installer(version: string): string {
  return `Noriva ${version}\n`.repeat(20_000);
}

function describeRelease(version: string, extension: string): string {
  const file = `installers/Noriva-${version}.${extension}`;
  const sha512 = createHash('sha512').update(installer(version)).digest('base64');
  return `version: ${version}
files:
  - url: ${file}
    sha512: ${sha512}
    size: ${installer(version).length}
path: ${file}
sha512: ${sha512}
releaseDate: '2026-10-05T09:00:00.000Z'
`;
}
