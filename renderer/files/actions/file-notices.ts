/** What the list says of what came of an action. */
import type { SavedCount, UploadResult } from '../../../main/files/file-check.ts';
import type { RenameFileOutcome } from '../../../main/library/records/library-file.ts';
import { t } from '../../kit/translator.ts';

export interface FileNotice {
  text: string;
  failed?: true;
}

export function failure(text: string): FileNotice {
  return { text, failed: true };
}

export function savedNotice({ saved, failed }: SavedCount): FileNotice {
  const text = t('files.saved', { count: saved });
  return failed === 0 ? { text } : failure(`${text} ${t('files.not-downloaded', { count: failed })}`);
}

export function deletedNotice(asked: number, failed: number): FileNotice | undefined {
  if (failed === 0) return undefined;
  return failure(failed === asked ? t('files.delete-failed') : t('files.not-deleted', { count: failed }));
}

export function renamedNotice(outcome: RenameFileOutcome): FileNotice | undefined {
  if (outcome === 'renamed') return undefined;
  return failure(t(outcome === 'invalid-name' ? 'files.rename-invalid' : 'files.rename-conflict'));
}

export function addedNotice(results: readonly UploadResult[]): FileNotice {
  const refused = results.filter(({ ok }) => !ok);
  const added = results.length - refused.length;
  const words = added > 0 ? [t('files.added', { count: added })] : [];
  const [first] = refused;
  if (!first) return { text: words.join(' ') };
  const alone = refused.length === 1 && first.error;
  words.push(
    alone
      ? t('files.add-failed-one', { name: first.name, error: first.error ?? '' })
      : t('files.not-added', { count: refused.length }),
  );
  return failure(words.join(' '));
}
