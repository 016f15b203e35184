/** Chromium takes the whole screen when a page captures it: that is the one source there is. */
export const desktopCapturer = {
  getSources: async () => [{ id: 'screen:0:0', name: 'Entire screen', display_id: '1' }],
} satisfies Partial<Record<keyof Electron.DesktopCapturer, unknown>>;
