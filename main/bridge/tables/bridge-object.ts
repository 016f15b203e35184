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

/** The page's own `File`, from a drop, a paste or a file field. */
interface PageFile {
  readonly name: string;
  readonly size: number;
  readonly type: string;
  readonly lastModified: number;
}

interface LocalOperations {
  /** Answered without a request. */
  readonly files: {
    /** Where the file lies on this computer; empty for one that lies nowhere, as a pasted picture. */
    readonly pathFor: (file: PageFile) => string;
  };
}

/** The record that a main window's page finds under the global name `noriva`: its only road to the core. */
export type BridgeObject = PageFacts &
  LocalOperations &
  PageRequests<typeof IpcInvoke> &
  PageSubscriptions<typeof IpcEvent>;
