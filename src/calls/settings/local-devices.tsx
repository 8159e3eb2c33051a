/** The person's devices, with how loud the chosen microphone is. It is open for as long as this shows. */
import { useEffect, useRef, useState } from 'react';
import { createReleases, type Release } from '#common/releases.ts';
import { levelOf } from '#src/calls/media/gate-rules.ts';
import { DevicePicker, DevicePickers } from '#storybook/src/components/app/call/device-picker.tsx';
import { LevelBar } from '#storybook/src/components/app/call/voice-settings.tsx';

type Devices = { inputDevice: string; outputDevice: string };

type LocalDevicesProps = {
  /** Empty for the system's own. */
  input: string;
  output: string;
  onChange: (patch: Partial<Devices>) => void;
};

export function LocalDevices({ input, output, onChange }: LocalDevicesProps) {
  const [devices, setDevices] = useState<readonly MediaDeviceInfo[]>([]);
  const [problem, setProblem] = useState('');
  const [isOther, setIsOther] = useState(false);
  const bar = useRef<HTMLElement>(null);

  useEffect(() => {
    setProblem('');
    setIsOther(false);
    return testMicrophone(input, {
      devices: setDevices,
      opened(isChosen) {
        setProblem('');
        setIsOther(!isChosen);
      },
      failed: (error) => setProblem(error instanceof Error ? error.message : String(error)),
      level: (level) => bar.current?.style.setProperty('width', percent(level)),
    });
  }, [input]);

  const ofKind = (kind: MediaDeviceKind) => devices.filter((device) => device.kind === kind);
  return (
    <div className="grid gap-3.5 pb-4!">
      <DevicePickers>
        <DevicePicker
          label="Microphone"
          devices={ofKind('audioinput')}
          value={input}
          onChange={(inputDevice) => onChange({ inputDevice })}
        />
        <DevicePicker
          label="Speakers"
          devices={ofKind('audiooutput')}
          value={output}
          onChange={(outputDevice) => onChange({ outputDevice })}
        />
      </DevicePickers>
      {problem ? (
        <p role="status" className="text-destructive text-note">
          Couldn't open your microphone ({problem}).
        </p>
      ) : (
        <LevelBar barRef={bar} />
      )}
      {isOther && !problem && (
        <p role="status" className="text-muted-foreground text-note">
          The microphone you chose isn't there, so this one is the system's own.
        </p>
      )}
    </div>
  );
}

/** From -100 dB at the left end to 0 dB at the right one. */
export const percent = (level: number) => `${Math.min(100, Math.max(0, level + 100))}%`;

type Reports = {
  devices(found: readonly MediaDeviceInfo[]): void;
  /** Where the chosen one is gone, it is the system's own. */
  opened(isChosen: boolean): void;
  failed(error: unknown): void;
  /** In dB, at each frame. */
  level(level: number): void;
};

const SAMPLES = 1024;

function testMicrophone(deviceId: string, { devices, opened, failed, level }: Reports): Release {
  const releases = createReleases();
  const { mediaDevices } = navigator;
  let isOver = false;
  let isOpen = false;
  let close = () => {};
  releases.add(() => {
    isOver = true;
    close();
  });

  async function list() {
    const found = await mediaDevices.enumerateDevices();
    // Before the microphone may be used, they have no ids to choose by.
    if (!isOver) devices(found.filter((each) => each.kind !== 'videoinput' && each.deviceId));
  }

  async function open() {
    isOpen = true;
    close();
    try {
      const { stream, isChosen } = await capture(deviceId);
      // Once the chosen one is plugged in, it is tried.
      isOpen = isChosen;
      close = isOver ? () => stop(stream) : listen(stream);
      if (isOver) return close();
      // It was unplugged: from here on, the system's own is tried.
      for (const track of stream.getTracks()) track.onended = open;
      opened(isChosen);
    } catch (error) {
      isOpen = false;
      if (!isOver) failed(error);
    }
    await list();
  }

  function listen(stream: MediaStream): Release {
    const context = new AudioContext();
    const analyser = new AnalyserNode(context, { fftSize: SAMPLES });
    context.createMediaStreamSource(stream).connect(analyser);
    const samples = new Float32Array(SAMPLES);
    let frame = requestAnimationFrame(draw);
    function draw() {
      analyser.getFloatTimeDomainData(samples);
      level(levelOf(samples));
      frame = requestAnimationFrame(draw);
    }
    return () => {
      cancelAnimationFrame(frame);
      stop(stream);
      context.close().catch(() => {});
    };
  }

  // Somebody may have plugged in the one that was missing.
  const look = () => void (isOpen ? list() : open());
  mediaDevices.addEventListener('devicechange', look);
  releases.add(() => mediaDevices.removeEventListener('devicechange', look));
  void open();
  return releases.release;
}

const stop = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop();
};

async function capture(deviceId: string): Promise<{ stream: MediaStream; isChosen: boolean }> {
  const open = (audio: MediaStreamConstraints['audio']) =>
    navigator.mediaDevices.getUserMedia({ audio });
  if (!deviceId) return { stream: await open(true), isChosen: true };
  try {
    // Asked for less strictly, Chromium opens the system's own.
    return { stream: await open({ deviceId: { exact: deviceId } }), isChosen: true };
  } catch (error) {
    if (!(error instanceof OverconstrainedError)) throw error;
    return { stream: await open(true), isChosen: false };
  }
}
