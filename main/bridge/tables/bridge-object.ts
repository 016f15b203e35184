import type { AppLanguage } from '../../../catalogs/languages.ts';
import type { IpcEvent } from './events.ts';
import type { PageRequests, PageSubscriptions } from './operation.ts';
import type { IpcInvoke } from './requests.ts';

export type HourCycle = 'h12' | 'h23';

interface PageFacts {
  readonly language: AppLanguage;
  /** True for the first main window page of a run only. */
  readonly firstPage: boolean;
  readonly thanksgivingRegion: boolean;
  /** Absent where the system leaves it to the language. */
  readonly hourCycle?: HourCycle;
}

/** The record that a main window's page finds under the global name `noriva`: its only road to the core. */
export type BridgeObject = PageFacts & PageRequests<typeof IpcInvoke> & PageSubscriptions<typeof IpcEvent>;
