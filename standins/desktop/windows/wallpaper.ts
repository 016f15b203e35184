/** Behind a window that floats, in place of whatever it would float over. */
export const WALLPAPER = { light: { r: 214, g: 221, b: 232 }, dark: { r: 52, g: 58, b: 70 } };
