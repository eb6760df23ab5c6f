/** The view of the back camera. Loaded only when the user scans a code. */
import { CameraView } from 'expo-camera';
import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { prepareReader } from '@/platform/codeReader';
import { logFailure } from '../errors';

/** `onText` gets the text of each QR code, repeatedly while the code is in view. */
export default function CodeCamera({ onText }: { onText: (text: string) => void }) {
  const [isReady, setReady] = useState(false);
  useEffect(() => {
    prepareReader().then(
      () => setReady(true),
      (error) => logFailure('Preparing to read codes', error),
    );
  }, []);
  if (!isReady) return null;
  return (
    <CameraView
      style={StyleSheet.absoluteFill}
      barcodeScannerSettings={{ barcodeTypes: ['qr'] }}
      onBarcodeScanned={({ data }) => onText(data)}
    />
  );
}
