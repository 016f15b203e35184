import type { Page } from 'playwright-core';
import type { Translate } from '../../catalogs/translator.ts';
import type { PlayedPlatform } from '../../standins/desktop/computer/platform.ts';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';
import type { Services } from '../../standins/services/services.ts';

export interface Visit {
  application: RunningApplication;
  services: Services;
  /** The main window. */
  window: Page;
  /** The tour may be in any language: things are found by the keys of their texts. */
  t: Translate;
}

/** A place of the application, in one of its states. */
export interface Stop {
  /** Also the name of its pictures. */
  name: string;
  signedOut?: true;
  /** For a place that the other system doesn't have. */
  only?: PlayedPlatform;
  /** Leads there from wherever another stop has left the application, and answers the page to look at. */
  reach: (visit: Visit) => Promise<Page>;
  /** Puts away what would stand in the way of the next stop. */
  leave?: (visit: Visit) => Promise<unknown>;
}
