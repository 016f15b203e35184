/*
 * Gives the meeting panel its bridge, `panel`. Each event for the page has a channel of its own,
 * while all that the page sends shares one, with the name as first field. Subscriptions last as
 * long as the page.
 */
import { contextBridge, ipcRenderer, webUtils } from 'electron';
import {
  CHANNEL_FROM_PAGE,
  channelToPage,
  type FromPage,
  type PanelBridge,
  type ToPage,
} from '../../live/panel/panel-bridge.ts';
import { PAGE_FACTS } from '../tables/page-facts.ts';

function on<Name extends keyof ToPage>(name: Name) {
  return (listener: (...fields: ToPage[Name]) => void) =>
    void ipcRenderer.on(channelToPage(name), (_event, ...fields) => listener(...(fields as ToPage[Name])));
}

function send<Name extends keyof FromPage>(name: Name) {
  return (...fields: FromPage[Name]) => ipcRenderer.send(CHANNEL_FROM_PAGE, name, ...fields);
}

const bridge: PanelBridge = {
  language: ipcRenderer.sendSync(PAGE_FACTS.language),
  hourCycle: ipcRenderer.sendSync(PAGE_FACTS.hourCycle) ?? undefined,
  onState: on('state'),
  onLive: on('live'),
  onLevel: on('level'),
  onTooltip: on('tooltip'),
  onIcon: on('icon'),
  onNotes: on('notes'),
  onAsk: on('ask'),
  onAskAdded: on('askAdded'),
  // Saying that the notes are flushed must come last: what the listener sends before it returns
  // arrives ahead of it. The listener isn't awaited, so anything it sends later comes after. The
  // id goes back unchanged, to match the answer to its request.
  onFlushNotes: (listener) =>
    on('flushNotes')((id) => {
      listener();
      send('notesFlushed')(id);
    }),
  pathFor: (file) => webUtils.getPathForFile(file),
  act: send('action'),
  reading: send('reading'),
  meeting: send('meeting'),
  typed: send('typed'),
  pointer: send('pointer'),
  tooltip: send('tooltip'),
  drag: send('drag'),
  resize: send('resize'),
  fit: send('fit'),
};

contextBridge.exposeInMainWorld('panel', bridge);
