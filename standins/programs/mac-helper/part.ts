import type { HelperCommand } from '../../../main/meetings/helper/helper-protocol.ts';
import type { FromHelper, ToHelper } from '../helper-link.ts';

/** Each part of the helper gets everything, and takes what is its own. */
export interface Part {
  obey: (command: HelperCommand) => unknown;
  hear: (message: ToHelper) => unknown;
}

export type Tell = (message: FromHelper) => void;
