/** Checks files before they join a draft. Each one that is refused gets a line that names it. */
import { present } from '../../../main/base/values/stored-values.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { FileCheck } from '../../../main/files/file-check.ts';
import { fileLimit, refusalText } from '../../../main/files/uploads/file-limits.ts';
import { MAX_ATTACH_LOOK } from '../../kit/attachments/attachment-limits.ts';
import { readPastedImage } from '../../kit/attachments/pasted-image.ts';
import { t } from '../../kit/translator.ts';
import { type CarriedItem, stripId } from '../draft/carried-item.ts';
import { pictureId } from '../draft/pasted-pictures.ts';

export const COULD_NOT_ADD = t('files.attach.failed');

export type AttachDestination = 'agent' | 'noriva' | 'todo';

export interface LookedAt {
  found: CarriedItem[];
  said: string[];
  /** Some files were not even looked at. */
  more?: boolean;
}

export interface CheckingBridge {
  files: Pick<BridgeObject['files'], 'pathFor'>;
  agents: { attachments: Pick<BridgeObject['agents']['attachments'], 'check'> };
}

/** The core knows one destination by name: the one with the larger limit. */
export function namedDestination(destination: AttachDestination): 'noriva' | undefined {
  return destination === 'noriva' ? destination : undefined;
}

export async function lookAtFiles(
  bridge: CheckingBridge,
  files: readonly File[],
  destination: AttachDestination,
  look = MAX_ATTACH_LOOK,
): Promise<LookedAt> {
  const named = namedDestination(destination);
  const maxBytes = fileLimit(named);
  const first = files.slice(0, look).map((file) => ({ file, path: bridge.files.pathFor(file) }));
  const paths = first.flatMap(({ path }) => path || []);
  try {
    const checks = paths.length > 0 ? await bridge.agents.attachments.check(paths, named) : [];
    const looked: LookedAt = { found: [], said: [], more: files.length > look };
    for (const { file, path } of first) {
      const { found, said } = path
        ? fromChecked(checks.splice(0, 1), maxBytes)
        : await fromPasted(file, maxBytes);
      looked.found.push(...found);
      looked.said.push(...said);
    }
    return looked;
  } catch {
    return { found: [], said: [COULD_NOT_ADD], more: false };
  }
}

export function fromChecked(checks: readonly FileCheck[], maxBytes: number): LookedAt {
  const looked: LookedAt = { found: [], said: [] };
  for (const check of checks) {
    if (check.ok) {
      const { path, name, mime, bytes, thumb } = check;
      looked.found.push(
        present<CarriedItem>({ id: stripId(), kind: 'device', path, name, mime, bytes, thumb }),
      );
    } else {
      looked.said.push(refusalText(check.name, check.reason, maxBytes));
    }
  }
  return looked;
}

async function fromPasted(file: File, maxBytes: number): Promise<LookedAt> {
  const picture = await readPastedImage(file, maxBytes);
  if (!picture.ok) return { found: [], said: [picture.said] };
  const { name, mime, bytes: data, thumb } = picture;
  const item = present<CarriedItem>({
    id: pictureId(),
    kind: 'pasted',
    name,
    mime,
    bytes: data.length,
    data,
    thumb,
  });
  return { found: [item], said: [] };
}
