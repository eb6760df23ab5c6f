import { useEffect } from 'react';
import { showAlert } from '@/foundation/alerts';
import { onActiveUid } from '@/foundation/stores/account';
import { createStore } from '@/foundation/stores/store';
import type { WaitingProps } from '@/foundation/ui/lazyViews';
import { useI18n } from '@/i18n/engine';
import { type CameraAnswer, type CameraRequest, setOwnCamera } from '@/media/ownCamera';
import { captureView } from '../views';

/** After an app update the camera's code may fail to load without a network. This shows an error and cancels the request. */
function NoCameraYet({ failed, onAnswer }: WaitingProps & { onAnswer: (answer: CameraAnswer) => void }) {
  const { t } = useI18n();
  useEffect(() => {
    if (!failed) return;
    showAlert('', t.loadError);
    onAnswer('cancelled');
  });
  return null;
}

const CameraScreen = captureView('CameraScreen', NoCameraYet);

interface OpenRequest extends CameraRequest {
  answer: (answer: CameraAnswer) => void;
}

const request = createStore<OpenRequest | null>(null);

const open = (asked: CameraRequest) =>
  new Promise<CameraAnswer>((answer) => {
    // Only one screen can use the camera at a time. Further requests are cancelled.
    if (request.get()) answer('cancelled');
    else request.set({ ...asked, answer });
  });

function cancel(): void {
  const asked = request.get();
  request.set(null);
  asked?.answer('cancelled');
}

/** Opens the app's own camera for every feature that requests a photo or video. */
export function CameraHost() {
  useEffect(() => {
    setOwnCamera(open);
    return () => setOwnCamera(null);
  }, []);
  // The camera covers all screens, so it closes when the account changes.
  useEffect(() => onActiveUid(cancel), []);
  const asked = request.use();
  if (!asked) return null;
  const { answer, ...settings } = asked;
  const close = (given: CameraAnswer) => {
    // A video may arrive after its request has ended.
    if (request.get() !== asked) return;
    request.set(null);
    answer(given);
  };
  return <CameraScreen {...settings} onAnswer={close} />;
}
