/** Camera effects: a blurred background, and a brighter picture in low light. */
import { useEffect, useState } from 'react';
import { RuzuCall } from '@/foundation/phone/companion';
import { callPrefs, setCallPref } from './callPrefs';
import { media } from './media';
import type { CameraControls } from './useCamera';

const NOTICE_MS = 4000;

const EFFECTS = { both: 'ruzuvavi-lowlight-blur', blur: 'ruzuvavi-blur', lowLight: 'ruzuvavi-lowlight' };

function effectNames(blur: boolean, lowLight: boolean): string[] {
  if (blur) return [lowLight ? EFFECTS.both : EFFECTS.blur];
  return lowLight ? [EFFECTS.lowLight] : [];
}

export function useEffects({ camera, isOn }: CameraControls) {
  const [blur, setBlur] = useState(() => callPrefs().backgroundBlur);
  const [lowLight, setLowLight] = useState(false);
  const [isRefused, setRefused] = useState(false);
  const { track, facing } = camera.state.use();

  const isBlurred = blur && isOn;
  useEffect(() => {
    if (!isBlurred) return;
    RuzuCall.setBackgroundBlur(true);
    return () => void RuzuCall.setBackgroundBlur(false);
  }, [isBlurred]);

  // biome-ignore lint/correctness/useExhaustiveDependencies(facing): effects must be set again after switching cameras.
  useEffect(() => {
    if (isOn && track) media.setEffects(track, effectNames(blur, lowLight));
  }, [isOn, track, facing, blur, lowLight]);

  useEffect(() => {
    const failures = RuzuCall.onBlurError(() => {
      RuzuCall.setBackgroundBlur(false);
      setBlur(false);
      setCallPref('backgroundBlur', false);
      setRefused(true);
    });
    return () => failures.remove();
  }, []);
  useEffect(() => {
    if (!isRefused) return;
    const timer = setTimeout(setRefused, NOTICE_MS, false);
    return () => clearTimeout(timer);
  }, [isRefused]);

  return {
    blur,
    lowLight,
    isBlurRefused: isRefused,
    toggleLowLight: () => setLowLight((on) => !on),
    toggleBlur() {
      const isDone = RuzuCall.setBackgroundBlur(!blur);
      if (!blur && !isDone) return setRefused(true);
      setBlur(!blur);
      setCallPref('backgroundBlur', !blur);
    },
  };
}
