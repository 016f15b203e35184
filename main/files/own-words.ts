import { t } from '../../catalogs/app-language.ts';
import type { TextKey } from '../../catalogs/translator.ts';
import { DownloadFailed } from './cache/download.ts';
import { OutputError } from './outputs/output-error.ts';
import { SandboxError } from './sandbox/html-sandbox.ts';

const WORDED = [OutputError, SandboxError, DownloadFailed];

/** Pages never show the platform's own messages: a failure that wasn't worded for people gets this text instead. */
export function inOwnWords<Given extends unknown[], Result>(
  text: TextKey,
  operation: (...given: Given) => Promise<Result>,
): (...given: Given) => Promise<Result> {
  return (...given) =>
    operation(...given).catch((cause) => {
      throw WORDED.some((kind) => cause instanceof kind) ? cause : new Error(t(text), { cause });
    });
}
