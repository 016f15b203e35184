import { nativeImage } from '../application/native-image.ts';
import { html, type Markup } from './desktop.ts';

type Picture = string | Pick<Electron.NativeImage, 'toDataURL' | 'isTemplateImage'>;

/** Of a template only the shape counts: it has the colour of the text around it. */
export function drawPicture(picture: Picture | undefined): Markup | undefined {
  if (!picture) return undefined;
  const image = typeof picture === 'string' ? nativeImage.createFromPath(picture) : picture;
  const template = image.isTemplateImage() ? html`data-template` : undefined;
  return html`<img alt="" src="${image.toDataURL()}" ${template}>`;
}
