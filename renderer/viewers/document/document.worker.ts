import mammoth from 'mammoth';
import { TooLarge, unpackedFiles } from '../archive/unpacked-files.ts';
import { answerPage } from '../workers/answer-page.ts';

/** How large a document may be unpacked, with its pictures. */
const MAX_UNPACKED = 256 * 1024 * 1024;
const MAX_MARKUP = 32 * 1024 * 1024;
/** Tags and attributes: read as a tree, each takes a kilobyte. */
const MAX_NODES = 2_000_000;

/** Not those that are drawn by instructions. */
const DRAWN = /^image\/(?:png|jpeg|gif|webp|bmp)$/;

export interface ConvertedDocument {
  /** A picture's address is `picture:` and its place among the pictures. */
  markup: string;
  pictures: readonly Blob[];
}

/** Nothing where it is too large. */
answerPage(async (bytes: Uint8Array<ArrayBuffer>): Promise<ConvertedDocument | undefined> => {
  if (!(await isReadable(bytes))) return undefined;
  // As text in the markup, a few photos would hold up the window for seconds.
  const pictures: Blob[] = [];
  const convertImage = mammoth.images.imgElement(async (image) => {
    if (!DRAWN.test(image.contentType)) return { src: '' };
    const picture = new Blob([await image.readAsArrayBuffer()], { type: image.contentType });
    return { src: `picture:${pictures.push(picture) - 1}` };
  });
  const { value: markup } = await mammoth.convertToHtml({ arrayBuffer: bytes.buffer }, { convertImage });
  return { markup, pictures };
});

/** Tags are looked for in every file: any may turn out to be markup, whatever it is called. */
async function isReadable(bytes: Uint8Array<ArrayBuffer>): Promise<boolean> {
  let left = MAX_NODES;
  try {
    const files = await unpackedFiles(bytes, MAX_UNPACKED, (piece) => {
      left -= nodesIn(piece);
      if (left < 0) throw new TooLarge();
    });
    const markup = files.filter(({ name }) => /\.(?:xml|rels)$/i.test(name));
    return markup.reduce((sum, { size }) => sum + size, 0) <= MAX_MARKUP;
  } catch (error) {
    if (error instanceof TooLarge) return false;
    throw error;
  }
}

const [LESS_THAN, EQUALS] = [0x3c, 0x3d];

function nodesIn(piece: Uint8Array): number {
  let nodes = 0;
  for (const byte of piece) if (byte === LESS_THAN || byte === EQUALS) nodes++;
  return nodes;
}
