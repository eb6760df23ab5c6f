/**
 * Packages that only calls need. They take half a second to load, so they are loaded with the first call and not at the
 * start.
 */
export let proto: typeof import('@livekit/protocol');
export let rtc: typeof import('werift');
export let sdp: typeof import('sdp-transform');

let loading: Promise<void> | undefined;

export function loadLibraries(): Promise<void> {
  loading ??= Promise.all([import('@livekit/protocol'), import('werift'), import('sdp-transform')]).then((loaded) => {
    [proto, rtc, sdp] = loaded;
  });
  return loading;
}
