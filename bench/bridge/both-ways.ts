/*
 * A preload that loads the main window's own and puts a bare request beside it.
 */
import { contextBridge, ipcRenderer } from 'electron';
import '../../main/bridge/preload/main-window.ts';

contextBridge.exposeInMainWorld('bare', (key: string) => ipcRenderer.invoke('bare', key));
