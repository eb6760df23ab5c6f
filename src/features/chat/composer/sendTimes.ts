/** Suggested times for sending a message later. They need the server's time, because the server sends the message. */
const HOUR = 3_600_000;

type SendTimeKey = 'inOneHour' | 'inThreeHours' | 'tonightAt8' | 'tomorrowAt8' | 'tomorrowAt12' | 'mondayAt8';

export interface SendTime {
  key: SendTimeKey;
  at: Date;
}

export function sendTimes(now: Date): SendTime[] {
  const dayAt = (days: number, hour: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour);
  const tonight = dayAt(0, 20);
  return [
    { key: 'inOneHour', at: new Date(now.getTime() + HOUR) },
    { key: 'inThreeHours', at: new Date(now.getTime() + 3 * HOUR) },
    ...(tonight.getTime() - now.getTime() > HOUR ? [{ key: 'tonightAt8' as const, at: tonight }] : []),
    { key: 'tomorrowAt8', at: dayAt(1, 8) },
    { key: 'tomorrowAt12', at: dayAt(1, 12) },
    { key: 'mondayAt8', at: dayAt((8 - now.getDay()) % 7 || 7, 8) },
  ];
}
