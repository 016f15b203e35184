/**
 * Which display the panel is on, and where on it. A prompt or a meeting begins at home: beside the dictation bar, or
 * else on the call's display. From then on the panel stays where it is, or where the person drops it.
 */
import {
  besidePill,
  clampOpenHeight,
  movedTo,
  pillBody,
  pillFrame,
  placeAlong,
  placementAfterDrag,
  type Size,
} from './panel-geometry.ts';
import type { PanelEdge, Rectangle } from './panel-messages.ts';
import type { KeptPlacement, PillPlace } from './panel-placement.ts';
import type { FloatingWindow } from './panel-windows.ts';

interface Display {
  id: number;
  workArea: Rectangle;
}

export interface Displays {
  all: () => Display[];
  primary: () => Display;
  matching: (frame: Rectangle) => Display;
  underPointer: () => Display;
  /** Other programs' windows are measured in physical pixels. */
  fromPhysical: (frame: Rectangle) => Rectangle;
}

interface HostPlace {
  place: PillPlace;
  displayId: number | undefined;
}

export function createPanelPosition(displays: Displays, placement: KeptPlacement) {
  let placedOn: number | undefined;
  let hostDisplay: number | undefined;
  let callWindow: Rectangle | undefined;
  let fresh = true;
  /** The person has moved it during this prompt or meeting: the host's place waits for the next. */
  let dropped = false;
  let pendingHostPlace: HostPlace | undefined;
  let dragStart: Rectangle | undefined;
  let resizeStart: Rectangle | undefined;

  const existing = (displayId: number | undefined) => displays.all().find(({ id }) => id === displayId);

  function displayOf(window: FloatingWindow): Display {
    if (fresh) return home();
    return existing(placedOn) ?? (window.isVisible() ? displays.matching(window.frame()) : home());
  }

  function home(): Display {
    const host = existing(hostDisplay);
    return host ?? (callWindow ? displays.matching(displays.fromPhysical(callWindow)) : displays.primary());
  }

  function takeHostPlace({ place, displayId }: HostPlace): void {
    placement.save(movedTo(place, placement.get()));
    hostDisplay = displayId;
    placedOn = displayId;
    pendingHostPlace = undefined;
  }

  const ifLetGo = (window: FloatingWindow) =>
    placementAfterDrag(window.frame(), displays.underPointer().workArea, placement.get());

  return {
    followCall(frame: Rectangle | undefined): void {
      callWindow = frame;
    },

    /** For a new prompt or meeting. */
    beginAfresh(): void {
      placedOn = undefined;
      fresh = true;
      dropped = false;
      if (pendingHostPlace) takeHostPlace(pendingHostPlace);
    },

    /** Answers whether the place holds from now on. */
    followHost(edge: PanelEdge, along: number, bounds: Rectangle | undefined): boolean {
      const display = bounds ? displays.matching(bounds) : displays.primary();
      const host = { place: placeAlong(edge, along, display.workArea), displayId: bounds && display.id };
      if (dropped) pendingHostPlace = host;
      else takeHostPlace(host);
      return !dropped;
    },

    /** Without a size, the window is the pill. */
    place(window: FloatingWindow, sizeIn: (area: Rectangle) => Size | undefined): void {
      const { workArea } = displayOf(window);
      const { edge } = placement.get();
      const pill = pillFrame(placement.get(), workArea);
      const size = sizeIn(workArea);
      window.moveTo(size ? besidePill(size, pillBody(pill, edge), edge, workArea) : pill);
      placedOn = displays.matching(pill).id;
      fresh = false;
    },

    /** During a drag, the one that the pill would come to rest at. */
    edgeOf: (window: FloatingWindow): PanelEdge => (dragStart ? ifLetGo(window) : placement.get()).edge,

    drag(window: FloatingWindow, dx: number, dy: number): void {
      dragStart ??= window.frame();
      window.moveTo({ ...dragStart, x: Math.round(dragStart.x + dx), y: Math.round(dragStart.y + dy) });
    },

    drop(window: FloatingWindow): void {
      dragStart = undefined;
      placedOn = displays.underPointer().id;
      dropped = true;
      hostDisplay = undefined;
      pendingHostPlace = undefined;
      placement.save(ifLetGo(window));
    },

    resize(window: FloatingWindow, dy: number): void {
      resizeStart ??= window.frame();
      const height = clampOpenHeight(resizeStart.height + dy, displays.matching(resizeStart).workArea);
      window.moveTo({ ...resizeStart, height });
    },

    keepHeight(window: FloatingWindow): void {
      resizeStart = undefined;
      placement.save({ ...placement.get(), panelHeight: window.frame().height });
    },

    forgetGestures(): void {
      dragStart = undefined;
      resizeStart = undefined;
    },
  };
}
