/** How a person comes to the floating meeting panel of Windows, and where it stands. */
import type { Page } from 'playwright-core';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';

export const panelOf = ({ page }: RunningApplication) => page(/meeting-panel\/index\.html/);
export const tooltipOf = ({ page }: RunningApplication) => page(/meeting-panel\/tooltip\.html/);

export async function windowOf({ control }: RunningApplication, page: Page) {
  return (await control('windows')).find(({ address }) => address === page.url());
}

export async function meetingsAreOn(window: Page): Promise<void> {
  await window.evaluate(async () => {
    while (!(await globalThis.window.noriva.core.getStatus()).meeting.enabled)
      await new Promise(requestAnimationFrame);
  });
}

/** A call of an application that the person wants to be asked about. Answers the panel, which then asks. */
export async function beginAskedCall(application: RunningApplication, window: Page): Promise<Page> {
  await meetingsAreOn(window);
  await window.evaluate(() => globalThis.window.noriva.core.setMeetingApp('zoom.exe', 'ask'));
  await application.control('beginCall');
  return panelOf(application);
}

/** As the system hands a field what was copied: two pictures that lie nowhere, one of them empty. */
export async function pastePicture(panel: Page): Promise<void> {
  await panel.locator('input').evaluate(async (field) => {
    const canvas = new OffscreenCanvas(64, 48);
    const pen = canvas.getContext('2d');
    for (const [bar, colour] of ['#2f5bd3', '#5fd08c', '#f0b45c', '#c22a2a'].entries()) {
      if (pen) pen.fillStyle = colour;
      pen?.fillRect(bar * 16, 0, 16, 48);
    }
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File([await canvas.convertToBlob()], 'chart.png', { type: 'image/png' }));
    clipboardData.items.add(new File([], 'blank.png', { type: 'image/png' }));
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  });
}
