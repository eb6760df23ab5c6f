/**
 * The gesture of a button that records while a finger holds it. A short press is a tap. Sliding towards the start of
 * the row cancels the recording, and sliding up locks it, so that it continues hands-free.
 */
const CANCEL_AT = 110;
const LOCK_AT = 80;
const TAP_SLOP = 10;

/** How far the finger has slid towards cancelling and towards locking, in points. */
export interface Slid {
  back: number;
  up: number;
}
export const NOT_SLID: Slid = { back: 0, up: 0 };

interface HoldEvents {
  /** A shorter press is a tap. */
  tapMs: number;
  onTap: () => void;
  /** The press is no longer a tap. */
  onHold?: () => void;
  /** The finger has lifted, and it was no tap. */
  onLift: () => void;
  /** The system interrupted the touch. */
  onLetGo: () => void;
  /** Without it, sliding has no effect. */
  sliding?: {
    isOn: () => boolean;
    onSlide: (slid: Slid) => void;
    onCancel: () => void;
    onLock: () => void;
  };
}

export function createHoldGesture({ tapMs, onTap, onHold, onLift, onLetGo, sliding }: HoldEvents) {
  let isDown = false;
  let pressedAt = 0;
  let hasMoved = false;
  let holding: ReturnType<typeof setTimeout> | undefined;

  /** Ignores the rest of the touch. */
  function drop(): void {
    isDown = false;
    clearTimeout(holding);
  }

  return {
    drop,
    isDown: () => isDown,

    /** Resolves when the current touch can't be a tap any more. */
    async untilHeld(): Promise<void> {
      if (isDown) await new Promise((held) => setTimeout(held, tapMs - (Date.now() - pressedAt)));
    },

    press(now = Date.now()): void {
      drop();
      isDown = true;
      pressedAt = now;
      hasMoved = false;
      if (onHold) holding = setTimeout(onHold, tapMs);
    },

    /** Distance of the finger from where it started, in points. Movement in other directions counts as 0. */
    slide(back: number, up: number): void {
      if (!isDown || !sliding?.isOn()) return;
      const slid = { back: Math.max(0, back), up: Math.max(0, up) };
      if (Math.max(slid.back, slid.up) > TAP_SLOP) hasMoved = true;
      if (slid.back > CANCEL_AT) sliding.onCancel();
      else if (slid.up > LOCK_AT) sliding.onLock();
      else sliding.onSlide(slid);
    },

    release(now = Date.now()): void {
      if (!isDown) return;
      drop();
      if (now - pressedAt < tapMs && !hasMoved) onTap();
      else onLift();
    },

    letGo(): void {
      drop();
      onLetGo();
    },
  };
}
