/*
 * Has the browser render the SVG from `recapSvg` and returns it as the bytes of a PNG.
 */
import { RECAP_HEIGHT, RECAP_WIDTH, type RecapContent, recapSvg } from './recap-svg.ts';

export async function recapPng(content: RecapContent): Promise<Uint8Array> {
  const picture = new Image();
  // Has to be encoded: the `#` of a colour would otherwise end the data URL.
  picture.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(recapSvg(content))}`;
  // An image that has not loaded yet would draw nothing, without an error.
  await picture.decode();

  const canvas = new OffscreenCanvas(RECAP_WIDTH, RECAP_HEIGHT);
  const drawing = canvas.getContext('2d');
  if (!drawing) throw new Error('No canvas to draw the picture on.');
  drawing.drawImage(picture, 0, 0, RECAP_WIDTH, RECAP_HEIGHT);
  const png = await canvas.convertToBlob({ type: 'image/png' });
  return new Uint8Array(await png.arrayBuffer());
}
