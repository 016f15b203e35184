/** A dictation's microphone. It has a stream and a graph of its own, so it runs beside a meeting's recording. */
import type { CaptureReports } from '../../main/meetings/windows/recorder/capture-messages.ts';
import { type Devices, type Feed, microphoneRefused } from './devices.ts';
import { createGraph, type Graph } from './graph.ts';
import { downsampleTo16k, toPcm16 } from './pcm.ts';

const BLOCK_SAMPLES = 1_024;

export function createDictation(devices: Devices, reports: CaptureReports) {
  let running: { id: string; feed: Feed; graph: Graph } | undefined;
  /** The start that is under way, unless a stop or another start has come since. */
  let wantedId: string | undefined;

  async function start(id: string, microphone: string | null): Promise<void> {
    close();
    wantedId = id;
    // It gets ready while the microphone opens, so that no first word waits for it.
    const graph = createGraph();
    const opened = await devices.openMicrophone(microphone);
    try {
      await graph.ready;
      if (wantedId !== id) return;
      if (typeof opened === 'string') throw microphoneRefused(opened);
      listen(id, opened.feed, graph);
      running = { id, feed: opened.feed, graph };
    } finally {
      if (running?.graph !== graph) {
        if (typeof opened !== 'string') opened.feed.close();
        graph.close();
      }
    }
  }

  function listen(id: string, feed: Feed, graph: Graph): void {
    function send(samples: Float32Array): void {
      const { buffer } = toPcm16(downsampleTo16k(samples, graph.context.sampleRate));
      reports.dictationPcm(id, new Uint8Array(buffer));
    }

    const input = graph.context.createGain();
    graph.tap(BLOCK_SAMPLES, [[input, send]]);
    feed.connect(input, graph.context);
    feed.onEnded(() => {
      if (running?.feed !== feed) return;
      close();
      reports.dictationEnded(id);
    });
    graph.context.resume().catch(() => undefined);
  }

  function close(): void {
    running?.feed.close();
    running?.graph.close();
    running = undefined;
  }

  function stop(id: string): void {
    if (wantedId === id) wantedId = undefined;
    if (running?.id === id) close();
  }

  return { start, stop };
}
