/** Loads stored media for the views: whether they load automatically, their URLs, and whether they are gone. */
import { useCallback, useEffect, useRef, useState } from 'react';
import { networkKnown, onNetworkKnown, shouldAutoDownload } from '@/media/dataMode';
import { isCancelled } from '@/media/downloads';
import { isOnDevice } from '@/media/mediaSource';
import { checkGone, isMediaGone } from '@/media/signedLinks';
import { network } from '@/platform/network';
import { type MediaFile, mediaUrlOf } from './mediaFiles';

/**
 * Whether a file may load without a tap; the setter allows it after one. Decided once, or as soon as the network type
 * is known. Files that are already on this device always load.
 */
export function useAutoAllowed(kind: string, path: string | null | undefined, hasLocal: boolean) {
  const [allowed, setAllowed] = useState(() => hasLocal || shouldAutoDownload(kind, path));
  const isDecided = useRef(networkKnown());
  useEffect(() => {
    if (allowed || isDecided.current) return;
    const decide = () => {
      isDecided.current = true;
      if (shouldAutoDownload(kind, path)) setAllowed(true);
    };
    // The network type may have become known since the first render.
    if (networkKnown()) return decide();
    const stop = onNetworkKnown(() => {
      stop();
      decide();
    });
    return stop;
  }, [allowed, kind, path]);
  useEffect(() => {
    if (allowed || !path) return;
    let open = true;
    isOnDevice(path, kind === 'image' ? 'jpg' : 'mp4').then(
      (isHere) => open && isHere && setAllowed(true),
      () => {},
    );
    return () => {
      open = false;
    };
  }, [allowed, kind, path]);
  return [allowed, setAllowed] as const;
}

interface Remote {
  /** Empty until it is known. */
  url: string;
  failed: boolean;
  /** Whether loading failed because the server no longer has the file. */
  gone: boolean;
}

const NOTHING: Remote = { url: '', failed: false, gone: false };

/** URLs found since the app started, so that a row that scrolls back shows its picture in its first frame. */
const found = new Map<string, string>();
const MOST_FOUND = 500;

function remember(wanted: string, url: string) {
  found.delete(wanted);
  found.set(wanted, url);
  if (found.size > MOST_FOUND) found.delete(found.keys().next().value!);
}

/** Delays the retry after reconnecting, because the first requests often fail. */
const SETTLED_MS = 2000;
/** Pauses between retries while the device is online. The last one repeats. */
const PAUSES_MS = [5000, 15_000, 60_000, 300_000];

export function useMediaFile(file: MediaFile, allowed: boolean) {
  const { id, local, path, key, ext, parts } = file;
  const wanted = allowed && (local || path) ? [local, path, key, ext, parts].join('|') : '';
  const [answer, setAnswer] = useState<Remote & { id?: string; wanted: string }>();
  const [round, setRound] = useState(0);
  const again = useCallback(() => {
    found.delete(wanted);
    setAnswer(undefined);
    setRound((old) => old + 1);
  }, [wanted]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `wanted` holds all fields, each `round` is a retry
  useEffect(() => {
    if (!wanted) return;
    let open = true;
    const receive = (remote: Remote) => {
      if (open) setAnswer({ ...remote, id, wanted });
    };
    mediaUrlOf({ local, path, key, ext, parts }).then(
      (url) => {
        remember(wanted, url);
        receive({ ...NOTHING, url });
      },
      // A cancelled download is not a failure.
      (error) => isCancelled(error) || receive({ url: '', failed: true, gone: isMediaGone(error) }),
    );
    return () => {
      open = false;
    };
  }, [wanted, round]);

  // The last file of the message stays only until one from this device is ready. The backend could hold back any other.
  const isCurrent = answer?.wanted === wanted || (!!local && !!id && answer?.id === id && !!answer.url);
  const remote: Remote = (wanted && isCurrent && answer) || { ...NOTHING, url: found.get(wanted) ?? '' };

  const waits = remote.failed && !remote.gone;
  useEffect(() => {
    if (!waits) return;
    const pause = PAUSES_MS[Math.min(round, PAUSES_MS.length - 1)];
    let timer = network.isOnline() ? setTimeout(again, pause) : undefined;
    const stop = network.onNetwork((online) => {
      clearTimeout(timer);
      if (online) timer = setTimeout(again, SETTLED_MS);
    });
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [waits, again, round]);

  return { ...remote, round, again };
}

/** Loads one stored file. Does nothing without a path, or before `allowed`. */
export const useRemote = (
  path: string | null | undefined,
  allowed: boolean,
  fileKey?: string | null,
  ext = 'jpg',
  parts?: number | null,
): Remote => useMediaFile({ path, key: fileKey, ext, parts }, allowed);

/** For a picture that could not be displayed: `check` asks the server whether its file is gone. */
export function useGoneCheck(path: string | null | undefined) {
  const [gonePath, setGonePath] = useState('');
  const check = useCallback(() => {
    if (!path) return;
    checkGone(path).then(
      (gone) => gone && setGonePath(path),
      () => {},
    );
  }, [path]);
  return [!!path && gonePath === path, check] as const;
}

/** Loads a picture and handles every failure on the way. Pass `key` and `onError` to the view that displays it. */
export function usePicture(file: MediaFile, allowed: boolean) {
  const { url, failed, gone, round, again } = useMediaFile(file, allowed);
  const [isGone, checkIfGone] = useGoneCheck(file.path);
  const [broken, setBroken] = useState('');
  const isBroken = !!url && broken === url;
  const onError = useCallback(() => {
    // The URL may have expired, or the system cleared its caches, so the first error looks up the file again.
    if (round === 0) return again();
    setBroken(url);
    checkIfGone();
  }, [round, again, url, checkIfGone]);
  const isLost = gone || isGone;
  const hasFailed = failed || isBroken;
  /** For a tap on a picture that failed to load. Undefined if the file is gone. */
  const retry = hasFailed && !isLost ? again : undefined;
  return { url, key: round, failed: hasFailed, gone: isLost, onError, retry };
}
