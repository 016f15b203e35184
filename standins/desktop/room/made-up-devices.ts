/**
 * The page's end of the computer's microphones and of its own sound. The streams are real but silent: the room's words
 * are played in the very graph that a stream is connected to. Played in a graph of their own they would cross from one
 * clock to another, and on a busy machine the browser drops letters on that way.
 * The function is handed to the page as text, so it uses nothing from outside itself.
 */
export type DeviceQuestion =
  { kind: 'list' } | { kind: 'microphone'; deviceId?: string } | { kind: 'display' };

/** A stream goes by the number of the question that opened it. */
export type FromPage = { id: number } & (DeviceQuestion | { kind: 'listening' | 'said' | 'closed' });

export type ToPage =
  /** A refusal is the name of the platform's exception. */
  | { kind: 'answer'; id: number; refusal?: string; microphones: string[] }
  /** 16-bit samples at 48 kHz, as base64. */
  | { kind: 'sentence'; id: number; sound: string }
  | { kind: 'ended'; id: number }
  | { kind: 'changed' };

interface Device {
  stream: MediaStream;
  /** From now on it sounds in this graph, out of the node that is answered. */
  soundIn: (graph: AudioContext) => AudioNode;
  play: (sound: string) => void;
  end: () => void;
}

export function makeUpDevices(address: string): void {
  const RATE = 48_000;
  /** Above digital silence, below anything that counts as sound. */
  const HUM = 0.00007;
  /** After a sentence, by when its last word has left every buffer; and before the first, until those are running. */
  const BREATH_SECONDS = 0.4;

  // At once: the page's own policy, which allows no connection, isn't read yet.
  const socket = new WebSocket(address);
  const opened = new Promise((resolve) => socket.addEventListener('open', resolve));
  const tell = (message: FromPage) => void opened.then(() => socket.send(JSON.stringify(message)));
  const answers = new Map<number, (answer: Extract<ToPage, { kind: 'answer' }>) => void>();
  const streams = new Map<number, Device>();
  const { mediaDevices } = navigator;
  let lastId = 0;

  socket.addEventListener('message', ({ data }) => {
    const message: ToPage = JSON.parse(data);
    if (message.kind === 'answer') answers.get(message.id)?.(message);
    else if (message.kind === 'sentence') streams.get(message.id)?.play(message.sound);
    else if (message.kind === 'ended') streams.get(message.id)?.end();
    else mediaDevices.dispatchEvent(new Event('devicechange'));
  });

  function ask(question: DeviceQuestion): Promise<{ id: number; microphones: string[] }> {
    const id = ++lastId;
    tell({ id, ...question });
    return new Promise((resolve, reject) => {
      answers.set(id, (answer) => {
        answers.delete(id);
        if (answer.refusal) reject(new DOMException('The device could not be opened', answer.refusal));
        else resolve(answer);
      });
    });
  }

  function streamOf(id: number, hum: number): MediaStream {
    const context = new AudioContext({ sampleRate: RATE });
    const { stream } = new MediaStreamAudioDestinationNode(context, { channelCount: 1 });
    const [track] = stream.getAudioTracks();
    if (!track) throw new Error('The stream has no sound.');
    let output: AudioNode | undefined;
    let freeAt = 0;

    track.stop = () => {
      if (!streams.delete(id)) return;
      MediaStreamTrack.prototype.stop.call(track);
      output?.disconnect();
      void context.close();
      tell({ id, kind: 'closed' });
    };
    streams.set(id, {
      stream,
      soundIn(graph) {
        output = new GainNode(graph);
        freeAt = 0;
        const floor = new ConstantSourceNode(graph, { offset: hum });
        floor.connect(output);
        floor.start();
        return output;
      },
      play(sound) {
        if (!output) return;
        const samples = new Int16Array(Uint8Array.from(atob(sound), (byte) => byte.charCodeAt(0)).buffer);
        const buffer = new AudioBuffer({ length: samples.length + BREATH_SECONDS * RATE, sampleRate: RATE });
        buffer.copyToChannel(
          Float32Array.from(samples, (sample) => sample / 32_767),
          0,
        );
        const sentence = new AudioBufferSourceNode(output.context, { buffer });
        sentence.connect(output);
        sentence.onended = () => tell({ id, kind: 'said' });
        const at = Math.max(freeAt, output.context.currentTime);
        freeAt = at + buffer.duration;
        sentence.start(at);
      },
      end() {
        track.stop();
        track.dispatchEvent(new Event('ended'));
      },
    });
    return stream;
  }

  mediaDevices.getUserMedia = async ({ audio } = {}) => {
    const deviceId: string | undefined = Object(Object(audio).deviceId).exact;
    return streamOf((await ask({ kind: 'microphone', deviceId })).id, HUM);
  };

  mediaDevices.getDisplayMedia = async () => {
    if (!navigator.userActivation.isActive)
      throw new DOMException('Nobody asked for it', 'InvalidStateError');
    return streamOf((await ask({ kind: 'display' })).id, 0);
  };

  mediaDevices.enumerateDevices = async () => {
    const { microphones } = await ask({ kind: 'list' });
    const entry = (deviceId: string, label: string): MediaDeviceInfo => {
      return { kind: 'audioinput', deviceId, label, groupId: label, toJSON: () => ({}) };
    };
    const aliases = microphones
      .slice(0, 1)
      .flatMap((first) => [entry('default', first), entry('communications', first)]);
    return [...aliases, ...microphones.map((name) => entry(name, name))];
  };

  // Whoever has something to say waits until the stream really leads somewhere.
  const { createMediaStreamSource } = AudioContext.prototype;
  AudioContext.prototype.createMediaStreamSource = function (stream) {
    const madeUp = [...streams].find(([, each]) => each.stream === stream);
    if (!madeUp) return createMediaStreamSource.call(this, stream);
    const [id, device] = madeUp;
    const from = this.currentTime;
    const waiting = setInterval(() => {
      if (this.state !== 'closed' && this.currentTime < from + BREATH_SECONDS) return;
      clearInterval(waiting);
      if (streams.has(id)) tell({ id, kind: 'listening' });
    }, 20);
    return Object.assign(device.soundIn(this), { mediaStream: stream });
  };
}
