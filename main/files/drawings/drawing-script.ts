/**
 * Draws the picture at an address, in a page that nobody sees. It is a text because only a page can run it. Inside of
 * an image, a picture runs no scripts and loads nothing.
 */
export const DRAWING_SCRIPT = `async (room, address) => {
  const FINER = 2;
  const picture = new Image();
  const loaded = new Promise((resolve) => {
    picture.onload = () => resolve(true);
    picture.onerror = () => resolve(false);
  });
  picture.src = address;
  if (!(await loaded)) return null;

  // Laid out where nothing else is, a picture without a size of its own takes all the room.
  document.body.style.cssText = 'margin: 0; visibility: hidden; width: ' + room + 'px';
  document.body.replaceChildren(picture);
  const { width, height, naturalWidth } = picture;
  picture.remove();
  const fills = width !== naturalWidth;
  const scale = Math.min(fills ? 1 : FINER, FINER * room / Math.max(width, height));
  if (!width || !height) return null;

  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
  // Read often, it is painted by this process, and not by the one that paints every window.
  const painter = canvas.getContext('2d', { willReadFrequently: true });
  painter.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return { width, height, fills, png: canvas.toDataURL().split(',')[1] };
}`;
