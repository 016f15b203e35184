/*
 * Builds the page's bridge on Electron's channels and exposes it as `noriva`.
 */
import { contextBridge, ipcRenderer, webUtils } from 'electron';
import { createBridgeObject } from './page-bridge.ts';

const bridge = createBridgeObject(ipcRenderer, process.argv, (file) => webUtils.getPathForFile(file));
contextBridge.exposeInMainWorld('noriva', bridge);
