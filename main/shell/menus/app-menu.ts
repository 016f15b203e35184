/**
 * The application menu: the menu bar of a Mac, and on Windows the one that Alt shows in a main window. It is
 * described as a whole from what the application knows at the moment, so that an unchanged one is easily told.
 */
import { t } from '../../../catalogs/app-language.ts';
import { providerName } from '../../conversation/threads/agent-providers.ts';
import type { NavigationTarget } from '../windows/navigation-target.ts';
import type { TabCommand } from '../windows/window-tabs.ts';
import { type MenuItem, SEPARATOR } from './menu-row.ts';

/** Items that follow the window in front. */
export const TOGGLE_LIST_ID = 'toggle-list';
export const SIDEBAR_RAIL_IDS = ['sidebar-rail', 'sidebar-rail-mac'] as const;
export const ATTACH_FILES_ID = 'attach-files';

export interface AppMenuOptions {
  platform: NodeJS.Platform;
  appName: string;
  isDev: boolean;
  /** Whether Tovra is connected. */
  tovra: boolean;
  updateItems?: MenuItem[];
  navigate: (to: NavigationTarget) => void;
  windows: { tab: (command: TabCommand) => void; newWindow: () => void };
  toggleSidebar: () => void;
  toggleList: () => void;
  attachFiles: () => void;
  reportProblem: () => void;
}

export function buildAppMenu(options: AppMenuOptions): MenuItem[] {
  return options.platform === 'win32' ? buildWindowsMenu(options) : buildMacMenu(options);
}

function buildMacMenu(options: AppMenuOptions): MenuItem[] {
  const { appName, updateItems = [] } = options;
  const items = sharedItems(options);
  return [
    {
      label: appName,
      submenu: [
        { role: 'about', label: t('menu.about', { app: appName }) },
        ...updateItems,
        SEPARATOR,
        items.settings,
        SEPARATOR,
        { role: 'hide', label: t('menu.hide', { app: appName }) },
        { role: 'hideOthers', label: t('menu.hide-others') },
        { role: 'unhide', label: t('menu.show-all') },
        SEPARATOR,
        { role: 'quit', label: t('menu.quit', { app: appName }) },
      ],
    },
    {
      label: t('menu.file'),
      submenu: [...items.newThings, ...items.conversations, items.attachFiles, items.closeTab],
    },
    editMenu(options),
    viewMenu(options),
    windowMenu(options),
    { role: 'help', label: t('menu.help'), submenu: [items.reportProblem] },
  ];
}

export function buildWindowsMenu(options: AppMenuOptions): MenuItem[] {
  const { appName, updateItems = [] } = options;
  const items = sharedItems(options);
  return [
    {
      label: t('menu.file'),
      submenu: [
        ...items.newThings,
        ...items.conversations,
        items.attachFiles,
        items.settings,
        SEPARATOR,
        items.closeTab,
        { role: 'quit', label: t('menu.exit') },
      ],
    },
    editMenu(options),
    viewMenu(options),
    windowMenu(options),
    {
      label: t('menu.help'),
      submenu: [
        items.reportProblem,
        SEPARATOR,
        { role: 'about', label: t('menu.about', { app: appName }) },
        ...(updateItems.length > 0 ? [SEPARATOR, ...updateItems] : []),
      ],
    },
  ];
}

function sharedItems({ navigate, windows, tovra, attachFiles, reportProblem }: AppMenuOptions) {
  const newThread = (provider: 'claude' | 'codex'): MenuItem => ({
    label: t('menu.new-conversation', { agent: providerName(provider) }),
    click: () => navigate(`new-${provider}`),
  });
  return {
    newThings: [
      {
        label: t('menu.new-tab'),
        accelerator: 'CommandOrControl+T',
        click: () => windows.tab({ kind: 'new' }),
      },
      { label: t('menu.new-window'), accelerator: 'Alt+CommandOrControl+N', click: windows.newWindow },
      {
        label: t('menu.new-topic'),
        accelerator: 'Shift+CommandOrControl+N',
        click: () => navigate('new-topic'),
      },
      SEPARATOR,
    ],
    conversations: [
      newThread('claude'),
      newThread('codex'),
      ...(tovra ? [{ label: t('menu.tovra-conversation'), click: () => navigate('new-tovra') }] : []),
      SEPARATOR,
    ],
    settings: {
      label: t('menu.settings'),
      accelerator: 'CommandOrControl+,',
      click: () => navigate('settings'),
    },
    attachFiles: {
      id: ATTACH_FILES_ID,
      label: t('menu.attach-files'),
      accelerator: 'CommandOrControl+U',
      enabled: false,
      click: attachFiles,
    },
    closeTab: {
      label: t('menu.close-tab'),
      accelerator: 'CommandOrControl+W',
      click: () => windows.tab({ kind: 'close' }),
    },
    reportProblem: { label: t('menu.report-problem'), click: reportProblem },
  } satisfies Record<string, MenuItem | MenuItem[]>;
}

export function editMenu({ platform }: Pick<AppMenuOptions, 'platform'>): MenuItem {
  return { label: t('menu.edit'), submenu: editItems(platform) };
}

export function editItems(platform: NodeJS.Platform): MenuItem[] {
  const undo: MenuItem[] = [
    { role: 'undo', label: t('menu.undo') },
    { role: 'redo', label: t('menu.redo') },
    SEPARATOR,
    { role: 'cut', label: t('menu.cut') },
    { role: 'copy', label: t('menu.copy') },
    { role: 'paste', label: t('menu.paste') },
  ];
  const remove: MenuItem = { role: 'delete', label: t('menu.delete') };
  const selectAll: MenuItem = { role: 'selectAll', label: t('menu.select-all') };
  if (platform === 'win32') return [...undo, remove, SEPARATOR, selectAll];
  return [
    ...undo,
    { role: 'pasteAndMatchStyle', label: t('menu.paste-match') },
    remove,
    selectAll,
    SEPARATOR,
    {
      label: t('menu.speech'),
      submenu: [
        { role: 'startSpeaking', label: t('menu.start-speaking') },
        { role: 'stopSpeaking', label: t('menu.stop-speaking') },
      ],
    },
  ];
}

type ViewMenuOptions = Pick<
  AppMenuOptions,
  'platform' | 'isDev' | 'navigate' | 'toggleSidebar' | 'toggleList'
>;

export function viewMenu({
  platform,
  isDev,
  navigate,
  toggleSidebar,
  toggleList,
}: ViewMenuOptions): MenuItem {
  const [railId, macRailId] = SIDEBAR_RAIL_IDS;
  const rail: MenuItem = {
    label: t('menu.show-icons-only'),
    type: 'checkbox',
    enabled: false,
    click: toggleSidebar,
  };
  return {
    label: t('menu.view'),
    submenu: [
      { label: 'Noriva', accelerator: 'Alt+CommandOrControl+1', click: () => navigate('noriva') },
      { label: t('menu.sessions'), accelerator: 'Alt+CommandOrControl+2', click: () => navigate('sessions') },
      { label: t('menu.todos'), accelerator: 'Alt+CommandOrControl+3', click: () => navigate('todos') },
      { label: t('menu.files'), accelerator: 'Alt+CommandOrControl+4', click: () => navigate('files') },
      SEPARATOR,
      { ...rail, id: railId, accelerator: 'CommandOrControl+B' },
      ...(platform === 'win32'
        ? []
        : [{ ...rail, id: macRailId, accelerator: 'Control+Command+S', visible: false }]),
      {
        id: TOGGLE_LIST_ID,
        label: t('menu.toggle-list'),
        accelerator: 'Alt+CommandOrControl+L',
        enabled: false,
        click: toggleList,
      },
      { role: 'togglefullscreen', label: t('menu.full-screen') },
      ...(isDev ? ([SEPARATOR, { role: 'reload' }, { role: 'toggleDevTools' }] satisfies MenuItem[]) : []),
    ],
  };
}

const TAB_NUMBERS = [1, 2, 3, 4, 5, 6, 7, 8, 9] as const;

/** The hidden items are keys without a row: those that people know from their browser. */
export function windowMenu({ platform, windows }: Pick<AppMenuOptions, 'platform' | 'windows'>): MenuItem {
  const previous: MenuItem = {
    label: t('menu.previous-tab'),
    click: () => windows.tab({ kind: 'step', by: -1 }),
  };
  const next: MenuItem = { label: t('menu.next-tab'), click: () => windows.tab({ kind: 'step', by: 1 }) };
  const items: MenuItem[] = [
    SEPARATOR,
    { ...previous, accelerator: 'Ctrl+Shift+Tab' },
    { ...next, accelerator: 'Ctrl+Tab' },
    { ...previous, accelerator: 'Shift+CommandOrControl+[', visible: false },
    { ...next, accelerator: 'Shift+CommandOrControl+]', visible: false },
    ...TAB_NUMBERS.map(
      (number): MenuItem => ({
        label: t('menu.show-tab', { number }),
        accelerator: `CommandOrControl+${number}`,
        visible: false,
        click: () => windows.tab({ kind: 'select', position: number === 9 ? 'last' : number }),
      }),
    ),
    SEPARATOR,
  ];
  const minimize: MenuItem = { role: 'minimize', label: t('menu.minimize') };
  if (platform === 'win32') {
    const close: MenuItem = { role: 'close', label: t('menu.close-window'), accelerator: 'Ctrl+Shift+W' };
    return { label: t('menu.window'), submenu: [minimize, ...items, close] };
  }
  return {
    role: 'window',
    label: t('menu.window'),
    submenu: [
      minimize,
      { role: 'zoom', label: t('menu.zoom') },
      ...items,
      { role: 'front', label: t('menu.front') },
    ],
  };
}
