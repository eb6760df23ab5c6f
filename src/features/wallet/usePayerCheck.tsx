import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { Button } from '@/foundation/ui/kit';
import { SheetWindow } from '@/foundation/ui/sheets';
import { space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { PinStep } from './PinStep';
import { askPayer } from './payerCheck';

/**
 * Confirms payments that do not use the payment sheet. `check` resolves to whether the payer has confirmed, and never
 * rejects. The screen must render `pinWindow` once.
 */
export function usePayerCheck(): [check: () => Promise<boolean>, pinWindow: ReactNode] {
  const { t } = useI18n();
  const waiting = useRef<(confirmed: boolean) => void>(undefined);
  /** Counts the openings, so that each one starts with an empty PIN field. 0 while the window is closed. */
  const [opening, setOpening] = useState(0);
  const openings = useRef(0);
  const isGone = useRef(false);

  const finish = useCallback((confirmed: boolean) => {
    waiting.current?.(confirmed);
    waiting.current = undefined;
    setOpening(0);
  }, []);
  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
      waiting.current?.(false);
    };
  }, []);

  const check = async () => {
    const answer = await askPayer(t);
    if (isGone.current) return false;
    if (answer === 'offline') showAlert('', t.offline);
    if (answer !== 'pin') return answer === 'yes';
    waiting.current?.(false);
    openings.current += 1;
    setOpening(openings.current);
    return new Promise<boolean>((resolve) => {
      waiting.current = resolve;
    });
  };

  const pinWindow = (
    <SheetWindow visible={opening > 0} onClose={() => finish(false)}>
      <View style={styles.inside}>
        <PinStep key={openings.current} onPassed={() => finish(true)} />
        <Button variant="ghost" label={t.cancel} onPress={() => finish(false)} />
      </View>
    </SheetWindow>
  );
  return [check, pinWindow];
}

const styles = StyleSheet.create({ inside: { paddingHorizontal: space(6), paddingTop: space(2) } });
