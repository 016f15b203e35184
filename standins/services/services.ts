/**
 * The services that the application needs from outside, as one server on loopback with a small, believable
 * account. Tests in the same process read and change its records directly, and ask for failures.
 */
import { ENVIRONMENTS } from '../../main/account/build-settings.ts';
import { clerkFrontendApi } from '../../main/account/environments.ts';
import type { Now } from '../../main/base/schedule.ts';
import { ANALYTICS_PROJECT } from '../../main/shell/analytics/analytics-project.ts';
import { GUIDE_ORIGINS } from '../../main/shell/guide/guide-site.ts';
import type { Account } from './accounts/account.ts';
import { jonas } from './accounts/jonas.ts';
import { lena } from './accounts/lena.ts';
import { mika } from './accounts/mika.ts';
import { createAnalyticsService, type ReceivedEvent } from './analytics.ts';
import { CONNECT_PAGES } from './back-end/account/connectors.ts';
import { type BackEnd, createBackEnd } from './back-end/back-end.ts';
import { type ChatControls, serveChat } from './chat/chat-service.ts';
import { createConnectPages } from './connect-pages.ts';
import { serveDaemons } from './daemons/daemon-service.ts';
import { createDeviceService } from './device-service.ts';
import { createDocumentation } from './documentation/documentation.ts';
import { createProblemReports, type ReceivedReport } from './problem-reports.ts';
import { REPORT_PROJECT } from './report-project.ts';
import { createDisturbances, type Decide, type Disturbance, type HeldAnswer } from './server/disturbances.ts';
import { keepIn } from './server/kept-state.ts';
import { type Server, startServer } from './server/server.ts';
import { createSignIn, type SignInRecords } from './sign-in/sign-in.ts';
import { type DictationRelayService, serveDictationRelay } from './speech/dictation-relay.ts';
import { createScribe, SCRIBE_ORIGIN, type ScribeLine } from './speech/scribe.ts';
import { type Contents, keepContents } from './storage/contents.ts';
import { STORAGE } from './storage/signed-addresses.ts';
import { createStorage } from './storage/storage.ts';
import { createUpdateFeed, UPDATE_FEED, type UpdateFeed } from './updates/update-feed.ts';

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
  visit: BackEnd['visit'];
  /** The bytes of files, by their ids. */
  contents: Contents;
  /** The chat socket, and the scripted AI behind it. */
  chat: ChatControls;
  /** What the product's makers have been told of its use, oldest first. */
  analytics: ReceivedEvent[];
  /** The problems that people have reported, oldest first. */
  reports: ReceivedReport[];
  /** What was dictated over the socket, and the means to trouble it. */
  dictationRelay: DictationRelayService;
  /** The sockets of the realtime speech service so far, oldest first. */
  scribe: ScribeLine[];
  /** Offers a newer version of the application. */
  publishUpdate: UpdateFeed['publish'];
  /** Disturbs the next request, or the next few, to a route: `disturb('GET /users', { status: 500 })`. */
  disturb: (route: string, disturbance: Disturbance, times?: number) => void;
  /** Decides for each further request, by its route, whether and how it goes wrong. */
  disturbEach: (decide: Decide) => void;
  /** Holds back the next answer of a route. */
  hold: (route: string) => HeldAnswer;
  /** Nothing is disturbed any more. */
  calm: () => void;
}

export async function startServices({
  port = 0,
  folder,
  now = Date.now,
  account = mika(now()),
}: ServicesOptions = {}): Promise<Services> {
  const keep = keepIn(folder);
  const accounts = [account, jonas()];
  const signIn = createSignIn({
    people: accounts.map(({ person }) => person),
    newcomers: [lena],
    keep,
    now,
  });
  const contents = keepContents(folder, new Map(accounts.flatMap((each) => [...each.contents])));
  const backEnd = createBackEnd({
    accounts: new Map(accounts.map(({ person, records }) => [person.id, records])),
    people: () => signIn.records.people,
    whoAsks: signIn.whoAsks,
    contents,
    keep,
    now,
  });
  const dictationRelay = serveDictationRelay(backEnd.router, signIn.whoAsks);
  serveDaemons(backEnd, () => signIn.records.people);
  const chat = serveChat(backEnd, signIn.whoAsks);
  const deviceService = createDeviceService({ whoAsks: signIn.whoAsks, accountOf: backEnd.accountOf });
  const scribe = createScribe();
  const analytics = createAnalyticsService();
  const problemReports = createProblemReports();
  const updateFeed = createUpdateFeed(signIn.whoAsks);

  const environments = Object.values(ENVIRONMENTS);
  const services = [
    {
      origins: environments.map((each) => clerkFrontendApi(each.clerkPublishableKey)),
      router: signIn.router,
    },
    { origins: environments.map(({ apiUrl }) => apiUrl), router: backEnd.router },
    { origins: [STORAGE], router: createStorage({ contents, visit: backEnd.visit, now }) },
    { origins: environments.map(({ deviceApiUrl }) => new URL(deviceApiUrl).origin), router: deviceService },
    { origins: [CONNECT_PAGES], router: createConnectPages(backEnd.visit) },
    { origins: [...GUIDE_ORIGINS], router: createDocumentation(signIn.whoAsks) },
    { origins: [ANALYTICS_PROJECT.endpoint], router: analytics.router },
    { origins: [REPORT_PROJECT.endpoint], router: problemReports.router },
    { origins: [SCRIBE_ORIGIN], router: scribe.router },
    { origins: [UPDATE_FEED], router: updateFeed.router },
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
    visit: backEnd.visit,
    contents,
    chat: chat.controls,
    stop() {
      chat.stop();
      return server.stop();
    },
    analytics: analytics.events,
    reports: problemReports.reports,
    dictationRelay,
    scribe: scribe.connections,
    publishUpdate: updateFeed.publish,
    disturb: (route, ...disturbance) => disturbances.disturb(known(route), ...disturbance),
    disturbEach: disturbances.disturbEach,
    hold: (route) => disturbances.hold(known(route)),
    calm: disturbances.clear,
  };
}
