/**
 * Keeps the two sources of a recording going, and says when one has stopped and when it is back. Nothing here ends a
 * recording: it goes on with whatever its sources give.
 */
import { messageOf } from '../../main/base/values/message-of.ts';
import type {
  CaptureReports,
  CaptureSource,
  MicrophoneTrouble,
} from '../../main/meetings/windows/recorder/capture-messages.ts';
import type { Devices, Feed, MicrophoneRefusal, OpenedMicrophone } from './devices.ts';
import { createMicWatch, SILENT_PEAK, type Verdict } from './mic-watch.ts';

/** Also the grace after a start and after a resume. */
const SOURCE_INTERRUPTED_AFTER_MS = 3_000;

export interface SourceWatchDeps {
  microphone: OpenedMicrophone;
  /** The device that was asked for, which may not be the one that opened. */
  wanted: string | null;
  /** Absent while the computer's sound comes in frames from the system-audio helper. */
  loopback?: Feed;
  connect: (source: CaptureSource, feed: Feed) => void;
  devices: Pick<Devices, 'openMicrophone' | 'systemStream'>;
  reports: Pick<CaptureReports, 'event' | 'microphone' | 'log'>;
  now: () => number;
}

type Trouble = 'silent' | 'ended';

export function watchSources(deps: SourceWatchDeps) {
  const { connect, devices, reports, now } = deps;
  let { wanted, loopback } = deps;
  let microphone = deps.microphone.feed;
  const watch = createMicWatch();
  const sourceAvailableAt = { mic: Number.NEGATIVE_INFINITY, system: Number.NEGATIVE_INFINITY };
  const interrupted = new Set<CaptureSource>();
  let sourceGraceUntil = now() + SOURCE_INTERRUPTED_AFTER_MS;
  let microphoneSilent = false;
  /** Why it was last opened anew, until the watchdog has seen that it works. */
  let microphoneReopen: Trouble | undefined;
  let reopening: Promise<void> | undefined;
  let isRestartingLoopback = false;
  let isPaused = false;
  let isOver = false;

  if (loopback) attachLoopback(loopback);
  attachMicrophone(deps.microphone);

  function checkSources(): void {
    if (isPaused) return;
    if (!microphoneSilent && microphone.isLive()) {
      sourceAvailableAt.mic = now();
      const why = interrupted.delete('mic') ? 'restored' : microphoneReopen;
      microphoneReopen = undefined;
      if (why) reports.event('microphoneRebuilt', why);
    } else if (isNewlyInterrupted('mic')) {
      markUnavailable('sourceInterrupted');
      act(watch.ended(), 'ended');
    }

    if (loopback?.isLive()) sourceAvailableAt.system = now();
    if (loopback ? loopback.isLive() : !isOverdue('system')) {
      if (interrupted.delete('system')) reports.event('systemAudioRebuilt', 'restored');
    } else if (isNewlyInterrupted('system')) {
      interrupted.add('system');
      reports.event('systemAudioUnavailable', 'sourceInterrupted');
    }
  }

  function isOverdue(source: CaptureSource): boolean {
    return now() - sourceAvailableAt[source] >= SOURCE_INTERRUPTED_AFTER_MS;
  }

  function isNewlyInterrupted(source: CaptureSource): boolean {
    return now() >= sourceGraceUntil && isOverdue(source) && !interrupted.has(source);
  }

  function act(verdict: Verdict, trouble: Trouble): void {
    if (verdict === 'restart') reopen(trouble);
    if (verdict !== 'unavailable') return;
    microphoneSilent ||= trouble === 'silent';
    markUnavailable(trouble);
  }

  function markUnavailable(detail: MicrophoneTrouble): void {
    if (interrupted.has('mic')) return;
    interrupted.add('mic');
    reports.event('microphoneUnavailable', detail);
  }

  function attachMicrophone({ feed, deviceId }: OpenedMicrophone): void {
    microphone = feed;
    connect('mic', feed);
    feed.onEnded(() => {
      if (isOver || microphone !== feed) return;
      reports.log('mic ended');
      act(watch.ended(), 'ended');
    });
    reports.microphone(deviceId);
  }

  function attachLoopback(feed: Feed): void {
    loopback = feed;
    connect('system', feed);
    feed.onEnded(() => {
      if (!isOver && loopback === feed) reports.event('loopbackEnded', 'deviceLost');
    });
  }

  /** A request while one is under way joins it. */
  function reopen(why: Trouble | 'chosen'): void {
    reopening ??= replaceMicrophone(why)
      .catch((failure) => reports.log(`microphone could not recover: ${messageOf(failure)}`))
      .finally(() => {
        reopening = undefined;
      });
  }

  async function replaceMicrophone(why: Trouble | 'chosen'): Promise<void> {
    reports.log(`restarting the microphone: ${why}`);
    const opened = await openWanted();
    if (!opened) return;
    if (typeof opened !== 'string') {
      microphone.close();
      attachMicrophone(opened);
      watch.attached();
      microphoneReopen = why === 'chosen' ? undefined : why;
    } else if (why === 'chosen') reports.log(`the picked microphone could not open: ${opened}`);
    else {
      watch.failed();
      microphoneSilent ||= why === 'silent';
      markUnavailable(why === 'silent' ? 'streamError' : 'deviceLost');
    }
  }

  /** The person may choose again while it opens. Nothing when the recording has ended meanwhile. */
  async function openWanted(): Promise<OpenedMicrophone | MicrophoneRefusal | undefined> {
    while (!isOver) {
      const asked = wanted;
      const opened = await devices.openMicrophone(asked);
      if (!isOver && asked === wanted) return opened;
      if (typeof opened !== 'string') opened.feed.close();
    }
    return undefined;
  }

  /** Past the microphone watch, so that one that is plugged in is taken up even after the watch gave up. */
  async function takeUpMicrophone(): Promise<void> {
    await reopening;
    if (!isOver && !microphone.isLive()) reopen('ended');
  }

  return {
    /** The watchdog, to be run once a second. */
    checkSources,

    microphoneBlock(peak: number, end: number): void {
      if (peak >= SILENT_PEAK && microphone.isLive()) microphoneSilent = false;
      act(watch.feed(peak, end), 'silent');
    },

    helperFrameCame(): void {
      sourceAvailableAt.system = now();
    },

    chooseMicrophone(deviceId: string | null): void {
      wanted = deviceId;
      reopen('chosen');
    },

    async restartLoopback(): Promise<void> {
      if (!loopback || loopback.isLive() || isRestartingLoopback) return;
      isRestartingLoopback = true;
      const feed = await devices.systemStream();
      isRestartingLoopback = false;
      if (!feed) return;
      (isOver ? feed : loopback).close();
      if (!isOver) attachLoopback(feed);
    },

    devicesChanged(): void {
      if (!microphone.isLive()) void takeUpMicrophone();
      if (loopback && !loopback.isLive()) reports.event('loopbackEnded', 'deviceChanged');
    },

    pause(): void {
      isPaused = true;
      watch.pause();
    },

    resume(): void {
      isPaused = false;
      sourceGraceUntil = now() + SOURCE_INTERRUPTED_AFTER_MS;
    },

    close(): void {
      isOver = true;
      microphone.close();
      loopback?.close();
    },
  };
}
