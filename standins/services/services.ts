/**
 * The services that the application needs from outside, as one server on loopback with a small, believable
 * account. Tests in the same process read and change its records directly, and ask for failures.
 */
import { ENVIRONMENTS } from '../../main/account/build-settings.ts';
import { clerkFrontendApi } from '../../main/account/environments.ts';
import type { Now } from '../../main/shell/schedule.ts';
import type { Account } from './accounts/account.ts';
import { jonas } from './accounts/jonas.ts';
import { lena } from './accounts/lena.ts';
import { mika } from './accounts/mika.ts';
import { type BackEnd, createBackEnd } from './back-end/back-end.ts';
import { createDisturbances, type Disturbance, type HeldAnswer } from './disturbances.ts';
import { keepIn } from './kept-state.ts';
import { type Server, startServer } from './server.ts';
import { createSignIn, type SignInRecords } from './sign-in/sign-in.ts';

export interface ServicesOptions {
  /** Any free port when none is given. */
  port?: number;
  /** The account to sign in to. Jonas has one too. */
  account?: Account;
  /** Where the records are kept between two runs. Without a folder they end with the services. */
  folder?: string;
  now?: Now;
}

export interface Services extends Server {
  signIn: SignInRecords;
  accountOf: BackEnd['accountOf'];
  /** Disturbs the next request, or the next few, to a route: `disturb('GET /users', { status: 500 })`. */
  disturb: (route: string, disturbance: Disturbance, times?: number) => void;
  /** Holds back the next answer of a route. */
  hold: (route: string) => HeldAnswer;
  /** Forgets the disturbances that are still to come. */
  calm: () => void;
}

export async function startServices({
  port = 0,
  account = mika(),
  folder,
  now = Date.now,
}: ServicesOptions = {}): Promise<Services> {
  const keep = keepIn(folder);
  const accounts = [account, jonas()];
  const signIn = createSignIn({
    people: accounts.map(({ person }) => person),
    newcomers: [lena],
    keep,
    now,
  });
  const backEnd = createBackEnd({
    accounts: new Map(accounts.map(({ person, records }) => [person.id, records])),
    personOf: signIn.personOf,
    keep,
  });

  const environments = Object.values(ENVIRONMENTS);
  const services = [
    {
      origins: environments.map((each) => clerkFrontendApi(each.clerkPublishableKey)),
      router: signIn.router,
    },
    { origins: environments.map(({ apiUrl }) => apiUrl), router: backEnd.router },
  ];
  const disturbances = createDisturbances();
  const server = await startServer({ services, disturbanceOf: disturbances.take }, port);

  /** A test that names no route would wait for a disturbance that never comes. */
  function known(route: string): string {
    if (!services.some(({ router }) => router.has(route))) throw new Error(`No service answers "${route}".`);
    return route;
  }

  return {
    ...server,
    signIn: signIn.records,
    accountOf: backEnd.accountOf,
    disturb: (route, ...disturbance) => disturbances.disturb(known(route), ...disturbance),
    hold: (route) => disturbances.hold(known(route)),
    calm: disturbances.clear,
  };
}
