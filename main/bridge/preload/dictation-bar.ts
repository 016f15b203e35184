/*
 * Gives the dictation bar's page its bridge, `dictationBar`, built from three small makers:
 * requests that are answered, messages that are not, and subscriptions to events. Channel names
 * come from the bar's own bridge module, which the names here are typed against. The language is
 * fetched while the script loads, and `sendSync` holds the page until the main process replies.
 */
import { contextBridge, ipcRenderer } from 'electron';
import {
  BAR_EVENTS,
  type BarBridge,
  type BarEvents,
  type BarMessages,
  type BarRequests,
  barChannel,
} from '../../dictation/bar/bar-bridge.ts';
import { PAGE_FACTS } from '../tables/page-facts.ts';

const request = (name: keyof BarRequests) => (input?: unknown) => ipcRenderer.invoke(barChannel(name), input);
const message = (name: keyof BarMessages) => (input: unknown) => ipcRenderer.send(barChannel(name), input);

function subscription<Payload extends unknown[]>(name: keyof BarEvents) {
  return (listener: (...payload: Payload) => void) => {
    // Drops the platform's event, so that the page gets the payload alone. The same function must
    // go to `off`: the listener itself was never registered, and removing it would do nothing.
    const hear = (_event: unknown, ...payload: unknown[]) => listener(...(payload as Payload));
    ipcRenderer.on(BAR_EVENTS[name], hear);
    // `void` keeps the emitter that `off` returns from being handed to the page.
    return () => void ipcRenderer.off(BAR_EVENTS[name], hear);
  };
}

const bridge: BarBridge = {
  language: ipcRenderer.sendSync(PAGE_FACTS.language),

  getState: request('getState'),
  getConfig: request('getConfig'),
  permissions: request('permissions'),
  allow: request('allow'),
  start: request('start'),
  stop: request('stop'),
  cancel: request('cancel'),
  undo: request('undo'),
  latest: request('latest'),
  historyText: request('historyText'),
  retry: request('retry'),
  copy: request('copy'),
  open: request('open'),
  meetingNotes: request('meetingNotes'),
  menu: request('menu'),
  ringState: request('ringState'),
  ringAction: request('ringAction'),
  ringConnect: request('ringConnect'),
  ringAutoSend: request('ringAutoSend'),
  ringSetupActive: request('ringSetupActive'),
  dismissRingSetup: request('dismissRingSetup'),

  setInteractive: message('setInteractive'),
  setExtent: message('setExtent'),
  setDock: message('setDock'),
  press: message('press'),

  onState: subscription('onState'),
  onRingChange: subscription('onRingChange'),
  onPermissionsChange: subscription('onPermissionsChange'),
  onHistoryChange: subscription('onHistoryChange'),
  onConfig: subscription('onConfig'),
  onRingSetupOpen: subscription('onRingSetupOpen'),
};

contextBridge.exposeInMainWorld('dictationBar', bridge);
