/** The summaries of outputs on this computer. Each is read from a bounded part of its file, once for each version. */
import { open } from 'node:fs/promises';
import { present } from '../../base/values/stored-values.ts';
import type { AgentOutput } from '../../conversation/files/agent-output.ts';
import { outputKind } from '../../conversation/files/conversation-files.ts';
import type { RealFile } from '../outputs/real-file.ts';
import { csvLine, htmlLine, markdownLine, pdfPages, type Summary } from './summary-lines.ts';

const PEEK_BYTES = 64 * 1024;
const CSV_COUNT_BYTES = 4 * 1024 * 1024;
const PDF_COUNT_BYTES = 8 * 1024 * 1024;
const MEMORY = 500;

type Summarised = Pick<AgentOutput, 'id' | 'name' | 'mime'>;

export interface Summaries {
  /** Never fails: of a file that can't be read there is nothing to say. */
  peek: (output: Summarised, file: RealFile) => Promise<Summary>;
  forget: () => void;
}

export function createSummaries(): Summaries {
  const memo = new Map<string, Summary>();
  return {
    async peek(output, file) {
      const key = `${output.id}:${file.size}:${file.modifiedMs}`;
      const known = memo.get(key);
      if (known) return known;
      const summary = await summarise(output, file).catch(() => ({}));
      if (memo.size > MEMORY) memo.clear();
      memo.set(key, summary);
      return summary;
    },
    forget: () => memo.clear(),
  };
}

async function summarise(output: Summarised, { real, size }: RealFile): Promise<Summary> {
  const head = async (most: number, encoding: BufferEncoding = 'utf8') =>
    (await firstBytes(real, Math.min(most, size))).toString(encoding);
  switch (outputKind(output)) {
    case 'html':
      return present({ line: htmlLine(await head(PEEK_BYTES)) });
    case 'markdown':
      return present({ line: markdownLine(await head(PEEK_BYTES)) });
    case 'csv':
      return size <= CSV_COUNT_BYTES ? csvLine(await head(CSV_COUNT_BYTES)) : {};
    case 'pdf':
      return size <= PDF_COUNT_BYTES ? pdfPages(await head(PDF_COUNT_BYTES, 'latin1')) : {};
    default:
      return {};
  }
}

async function firstBytes(path: string, count: number): Promise<Buffer> {
  const file = await open(path);
  const { buffer, bytesRead } = await file
    .read(Buffer.allocUnsafe(count), 0, count, 0)
    .finally(() => file.close());
  return buffer.subarray(0, bytesRead);
}
