import { contextBridge, ipcRenderer } from 'electron';
import { createBridgeObject } from './page-bridge.ts';

contextBridge.exposeInMainWorld('noriva', createBridgeObject(ipcRenderer, process.argv));
