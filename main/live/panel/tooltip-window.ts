/** The pill's window is no larger than the pill, so its tooltip has one of its own, made when it is first wanted. */
import { tooltipFrame } from './panel-geometry.ts';
import type { PanelEdge, PanelTooltip, Rectangle } from './panel-messages.ts';
import type { FloatingWindow, PanelWindows } from './panel-windows.ts';

/** Asked when the page has loaded: the pill may have moved by then. */
type WherePill = () => { frame: Rectangle; edge: PanelEdge };

export function createTooltipWindow(openTooltip: PanelWindows['openTooltip']) {
  let window: FloatingWindow | undefined;
  let wanted: PanelTooltip | undefined;

  function hide(): void {
    wanted = undefined;
    window?.hide();
  }

  return {
    hide,

    async show(tooltip: PanelTooltip, wherePill: WherePill): Promise<void> {
      wanted = tooltip;
      window ??= openTooltip(() => (window = undefined));
      if (!(await window.loaded) || wanted !== tooltip || !window) return;
      const { frame, edge } = wherePill();
      window.moveTo(tooltipFrame(frame, edge));
      window.send('tooltip', tooltip, edge);
      window.show();
    },

    close(): void {
      hide();
      window?.destroy();
    },
  };
}
