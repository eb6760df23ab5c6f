const FINAL: readonly string[] = ['declined', 'missed', 'ended', 'cancelled'];

/** Whether a call with this status is over for everybody. */
export const isOver = (status: string): boolean => FINAL.includes(status);
