/**
 * The frame around everything in a window: the sidebar, the page, what is open beside it, and the window's own
 * buttons. It alone is drawn anew while a column is dragged; what it holds is handed in, and only changes its width.
 */
import { type CSSProperties, type ReactNode, useCallback, useEffect, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { useApi } from '../../kit/api.tsx';
import { ColumnHandle } from '../../kit/columns/column-handle.tsx';
import { RAIL } from '../../kit/columns/column-widths.ts';
import { ListDividerContext, SidebarLayoutContext } from '../../kit/columns/columns-context.ts';
import {
  controlsEnd,
  controlsLeft,
  TRAFFIC_LIGHTS_CENTRE,
  toolbarInset,
} from '../../kit/columns/window-controls.ts';
import { ListHiddenContext } from '../../kit/lists/use-list-selection.ts';
import { motionAllowed, SIDEBAR_MORPH_MS, withTransition } from '../../kit/look/motion.ts';
import { isWindows } from '../../kit/platform.ts';
import { t } from '../../kit/translator.ts';
import { type Columns, useColumns } from '../columns/use-columns.ts';
import { ControlButtons, type HistoryControls, ListTab } from './window-buttons.tsx';
import './frame.css';

declare module 'react' {
  interface CSSProperties {
    /** Lengths and colours that a component hands to its styles. */
    [variable: `--${string}`]: string | number | undefined;
  }
}

interface FrameProps {
  /** The section has a list. */
  hasList: boolean;
  /** Conversations may show beside the sidebar's icons. */
  threads: boolean;
  sidebar: ReactNode;
  /** Only where there is more than one tab. */
  tabStrip?: ReactNode;
  children: ReactNode;
  /** What is open beside the page, in a column of its own. */
  beside?: { body: ReactNode; resizeLabel: string };
  /** What is beside takes the place of the detail, and the list stays. */
  listChat: boolean;
  history: HistoryControls;
  /** Takes the whole window instead of all this. */
  instead?: ReactNode;
}

export function Frame(props: FrameProps) {
  const { hasList, threads, sidebar, tabStrip, children, beside, listChat, history, instead } = props;
  const layout = useColumns({
    pane: beside !== undefined && !listChat,
    list: hasList,
    threads,
    tabStrip: tabStrip !== undefined,
    windows: isWindows,
  });
  const isDrawn = layout !== undefined && instead === undefined;
  const { morphing, flipSidebar, animateList } = useToggles(isDrawn ? layout : undefined);
  useMenuReports(hasList, isDrawn ? layout.columns.rail : null);
  const sidebarLayout = useSidebarLayout(layout, flipSidebar);

  if (!layout) return null;
  if (instead !== undefined) return instead;
  const { columns, listHidden, listGaveWay } = layout;
  const modes = {
    'with-pane': beside !== undefined,
    'list-chat': listChat,
    'shell-rail': columns.rail,
    'sidebar-morph': morphing,
    'list-hidden': listHidden,
    'with-tabs': tabStrip !== undefined,
    windows: isWindows,
  };
  const classes = Object.entries(modes).flatMap(([name, holds]) => (holds ? [name] : []));

  return (
    <div className={['shell', ...classes].join(' ')} style={frameStyle(columns, tabStrip !== undefined)}>
      <div className="shell-sidebar">
        <SidebarLayoutContext value={sidebarLayout}>{sidebar}</SidebarLayoutContext>
        <ColumnHandle edge="sidebar" label={t('app.resize-sidebar')} divider={layout.sidebar} />
      </div>
      {tabStrip}
      <ListHiddenContext value={listHidden}>
        <ListDividerContext value={layout.list}>
          <main className="shell-main">{children}</main>
          {beside && (
            <div className="shell-pane">
              {beside.body}
              {!listChat && <ColumnHandle edge="pane" label={beside.resizeLabel} divider={layout.pane} />}
            </div>
          )}
        </ListDividerContext>
      </ListHiddenContext>
      <ControlButtons rail={columns.rail} onFlip={flipSidebar} history={history} />
      {listHidden && <ListTab gaveWay={listGaveWay} onShow={animateList} />}
    </div>
  );
}

const px = (length: number) => `${length}px`;

function frameStyle({ sidebar, pane, list }: Columns['columns'], tabStrip: boolean): CSSProperties {
  return {
    '--side-w': px(sidebar),
    '--pane-w': px(pane),
    '--list-w': px(list),
    '--tb-inset': px(toolbarInset(sidebar, { tabStrip, windows: isWindows })),
    '--controls-end': px(controlsEnd(isWindows)),
    '--controls-left': px(controlsLeft(isWindows)),
    '--lights-cy': px(TRAFFIC_LIGHTS_CENTRE),
  };
}

function useSidebarLayout(layout: Columns | undefined, onShowLabels: () => void) {
  const { rail = false, sidebar = 0 } = layout?.columns ?? {};
  const { folded, foldSection } = layout ?? {};
  const besideIcons = rail && sidebar > RAIL.width;
  return useMemo(
    () =>
      folded &&
      foldSection && {
        rail: rail ? { threads: besideIcons } : undefined,
        folded,
        onFold: foldSection,
        onShowLabels,
      },
    [rail, besideIcons, folded, foldSection, onShowLabels],
  );
}

/** The two toggles, for their buttons and for the application's menu. Where nothing is drawn they do nothing. */
function useToggles(layout: Pick<Columns, 'toggleSidebar' | 'toggleList'> | undefined) {
  const { app } = useApi();
  const { toggleSidebar, toggleList } = layout ?? {};
  /** Another one for each time, so that the next begins its own wait. */
  const [morph, setMorph] = useState<object>();

  useEffect(() => {
    if (!morph) return;
    const morphing = new AbortController();
    const { signal } = morphing;
    const end = () => setMorph(undefined);
    const ending = setTimeout(end, SIDEBAR_MORPH_MS);
    signal.addEventListener('abort', () => clearTimeout(ending));
    window.addEventListener('resize', end, { signal });
    window.addEventListener('pointerdown', end, { capture: true, signal });
    return () => morphing.abort();
  }, [morph]);

  const flipSidebar = useCallback(() => {
    // Both in one drawing: it is the change of the width that the morph animates.
    flushSync(() => {
      if (motionAllowed()) setMorph({});
      toggleSidebar?.();
    });
  }, [toggleSidebar]);

  const animateList = useCallback(() => {
    if (toggleList) withTransition(toggleList);
  }, [toggleList]);

  useEffect(() => app.onToggleSidebar(flipSidebar), [app, flipSidebar]);
  useEffect(() => app.onToggleList(animateList), [app, animateList]);
  return { morphing: morph !== undefined, flipSidebar, animateList };
}

/** The application's menu offers what the window in front can do. */
function useMenuReports(hasList: boolean, rail: boolean | null) {
  const { window: own } = useApi();
  useEffect(() => {
    own.setHasList(hasList).catch(() => {});
  }, [own, hasList]);
  useEffect(() => {
    own.setSidebarRail(rail).catch(() => {});
  }, [own, rail]);
  useEffect(
    () => () => {
      own.setHasList(false).catch(() => {});
      own.setSidebarRail(null).catch(() => {});
    },
    [own],
  );
}
