import { useState } from 'react';
import type { BridgeObject } from '../../../../main/bridge/tables/bridge-object.ts';
import { useApi } from '../../../kit/api.tsx';
import { lateText } from '../../../kit/clips/clip.ts';
import { t } from '../../../kit/translator.ts';
import { ActionRow, PushRow } from '../../rows/row.tsx';
import { Note, Rows, Section } from '../../rows/section.tsx';
import { buildMemoryExport, hasMemoryToExport } from '../memory-export.ts';

/** Takes what the product AI knows to another one, or brings along what another one knows. */
export function TransferGroup({ onImport }: { onImport: () => void }) {
  const { account } = useApi();
  const [status, setStatus] = useState<string>();

  async function copyAll() {
    setStatus(undefined);
    setStatus(await copyMemory(account).catch(() => t('memory.copy-text-failed')));
  }

  return (
    <Section caption={t('memory.transfer.open')}>
      <Rows>
        <ActionRow
          icon="copy"
          title={t('memory.transfer.copy-all')}
          detail={t('memory.transfer.copy-all-detail')}
          onClick={() => void copyAll()}
        />
        <PushRow icon="plus" title={t('memory.transfer.import-row')} onOpen={onImport} />
      </Rows>
      <div role="status">{status && <Note>{status}</Note>}</div>
    </Section>
  );
}

/** Copies both parts of the memory, read anew: what the page holds may be older than what was said a minute ago. */
async function copyMemory({ memory, instructions }: BridgeObject['account']): Promise<string> {
  const copy = lateText();
  try {
    const [page, texts] = await Promise.all([memory.get(), instructions.get()]);
    if (!hasMemoryToExport(page, texts)) return t('memory.transfer.nothing');
    await copy.write(buildMemoryExport(page, texts));
    return t('memory.transfer.copied');
  } finally {
    copy.drop();
  }
}
