/**
 * What a build is made for: the deployments that each environment talks to. A build for other deployments
 * changes this file and nothing else.
 */

export const ENVIRONMENT_NAMES = ['dev', 'staging', 'prod'] as const;
export type EnvironmentName = (typeof ENVIRONMENT_NAMES)[number];

/** The back end that this process works against, chosen once when it starts. */
export interface Environment {
  name: EnvironmentName;
  /** The origin of the back end. */
  apiUrl: string;
  /** The base of the device service. Its closing slash matters: the operations are relative to it. */
  deviceApiUrl: string;
  /** Names the sign-in provider's instance, whose address is encoded in it. */
  clerkPublishableKey: string;
  /** The origin of the account's own pages, such as the one that changes the plan. */
  accountWebUrl: string;
}

/** Development and staging share one test instance of the sign-in provider. */
const TEST_INSTANCE = 'pk_test_c2hhcmVkLmNsZXJrLmFjY291bnRzLm5vcml2YS5leGFtcGxlJA';
const LIVE_INSTANCE = 'pk_live_bm9yaXZhLmV4YW1wbGUk';

export const ENVIRONMENTS: Readonly<Record<EnvironmentName, Environment>> = {
  dev: {
    name: 'dev',
    apiUrl: 'https://api.dev.noriva.example',
    deviceApiUrl: 'https://devices.dev.noriva.example/api/',
    clerkPublishableKey: TEST_INSTANCE,
    accountWebUrl: 'https://account.dev.noriva.example',
  },
  staging: {
    name: 'staging',
    apiUrl: 'https://api.staging.noriva.example',
    deviceApiUrl: 'https://devices.staging.noriva.example/api/',
    clerkPublishableKey: TEST_INSTANCE,
    accountWebUrl: 'https://account.staging.noriva.example',
  },
  prod: {
    name: 'prod',
    apiUrl: 'https://api.noriva.example',
    deviceApiUrl: 'https://devices.noriva.example/api/',
    clerkPublishableKey: LIVE_INSTANCE,
    accountWebUrl: 'https://account.noriva.example',
  },
};

/**
 * The realtime speech service, the only place that a meeting's live audio may go to. Its regions have a label after
 * the host's first: that of the United States, or two letters and the one for data residency.
 */
export const SPEECH_SERVICE = {
  host: 'speech.noriva.example',
  unitedStatesLabel: 'us',
  residencyLabel: 'residency',
};
