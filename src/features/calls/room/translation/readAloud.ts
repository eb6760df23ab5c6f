import { speak, stop } from 'expo-speech';
import { useRef, useState } from 'react';
import { canSpeak, speechTag } from './languages';

const RATE = 1.05;

const stopReading = () => void stop().catch(() => {});

/** Reads texts aloud. A new text interrupts the current one. While `isReading`, the microphone would pick up the voice. */
export function useReadAloud(lang: string) {
  const [count, setCount] = useState(0);
  const running = useRef(0);
  const change = (by: number) => {
    running.current = Math.max(0, running.current + by);
    setCount(running.current);
  };
  return {
    isReading: count > 0,
    read(text: string) {
      if (!canSpeak(lang)) return;
      if (running.current) stopReading();
      change(1);
      let isOver = false;
      const over = () => {
        if (!isOver) change(-1);
        isOver = true;
      };
      speak(text, { language: speechTag(lang), rate: RATE, onDone: over, onStopped: over, onError: over });
    },
    stopReading,
  };
}
