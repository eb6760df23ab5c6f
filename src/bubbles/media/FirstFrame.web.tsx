import { useEffect, useRef } from 'react';
import type { FirstFrameProps } from './FirstFrame';

/** Shows the first frame of a GIF. Browsers can't pause a GIF, so this draws the frame to a canvas. */
export function FirstFrame({ uri, fit, onError, onSize }: FirstFrameProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const emit = useRef({ onError, onSize });
  emit.current = { onError, onSize };
  useEffect(() => {
    const image = new Image();
    image.onload = () => {
      if (!canvas.current) return;
      canvas.current.width = image.naturalWidth;
      canvas.current.height = image.naturalHeight;
      canvas.current.getContext('2d')?.drawImage(image, 0, 0);
      emit.current.onSize?.({ width: image.naturalWidth, height: image.naturalHeight });
    };
    image.onerror = () => emit.current.onError?.();
    image.src = uri;
    return () => {
      image.onload = image.onerror = null;
    };
  }, [uri]);
  return <canvas ref={canvas} style={{ ...filling, objectFit: fit }} />;
}

const filling = { position: 'absolute', width: '100%', height: '100%', pointerEvents: 'none' } as const;
