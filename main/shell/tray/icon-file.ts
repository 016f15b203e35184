const HEADER_BYTES = 6;
const ENTRY_BYTES = 16;
const ICON = 1;

/** An icon file: a directory of the images, and then the images as they are. */
export function icoFromPngs(images: readonly { size: number; png: Buffer }[]): Buffer {
  const directory = Buffer.alloc(HEADER_BYTES + ENTRY_BYTES * images.length);
  directory.writeUInt16LE(ICON, 2);
  directory.writeUInt16LE(images.length, 4);
  let offset = directory.length;
  for (const [place, { size, png }] of images.entries()) {
    const at = HEADER_BYTES + ENTRY_BYTES * place;
    // One byte has no room for 256 or more, which 0 stands for.
    const edge = size < 256 ? size : 0;
    directory.set([edge, edge], at);
    directory.writeUInt16LE(1, at + 4);
    directory.writeUInt16LE(32, at + 6);
    directory.writeUInt32LE(png.length, at + 8);
    directory.writeUInt32LE(offset, at + 12);
    offset += png.length;
  }
  return Buffer.concat([directory, ...images.map(({ png }) => png)]);
}
