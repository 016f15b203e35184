/*
 * Gives the capture page its bridge, `norivaCapture`: commands and system audio come in on a
 * channel each, and all reports leave on a single one. A subscription can't be ended, so a page
 * should subscribe once.
 */
import { contextBridge, ipcRenderer } from 'electron';
import {
  CAPTURE_CHANNELS,
  type CaptureBridge,
  type CaptureReports,
} from '../../meetings/windows/recorder/capture-messages.ts';

function report<Name extends keyof CaptureReports>(name: Name) {
  // The name travels as the first field, because the shared channel doesn't tell one report from
  // another.
  return (...fields: Parameters<CaptureReports[Name]>) =>
    ipcRenderer.send(CAPTURE_CHANNELS.report, name, ...fields);
}

const bridge: CaptureBridge = {
  onCommand: (listener) =>
    void ipcRenderer.on(CAPTURE_CHANNELS.command, (_event, command) => listener(command)),
  onSystemAudio: (listener) =>
    void ipcRenderer.on(CAPTURE_CHANNELS.systemAudio, (_event, frame) => listener(frame)),
  reply: report('reply'),
  chunk: report('chunk'),
  pcm: report('pcm'),
  level: report('level'),
  log: report('log'),
  failed: report('failed'),
  devicesChanged: report('devicesChanged'),
  dictationPcm: report('dictationPcm'),
  dictationEnded: report('dictationEnded'),
  microphone: report('microphone'),
  event: report('event'),
};

contextBridge.exposeInMainWorld('norivaCapture', bridge);
