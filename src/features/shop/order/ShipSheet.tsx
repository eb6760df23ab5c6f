import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { latinDigits } from '@/foundation/text/digits';
import { Button, Card, Row, Sep } from '@/foundation/ui/kit';
import { SheetWindow } from '@/foundation/ui/sheets';
import { TextLine } from '@/foundation/ui/TextLine';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

interface Shipping {
  mode: 'self' | 'courier';
  name: string;
  phone: string;
}

const SHORTEST_PHONE = 6;

interface ShipSheetProps {
  visible: boolean;
  onClose: () => void;
  onShip: (shipping: Shipping) => void;
}

/** Asks who delivers the order. Keeps the input while the sheet is closed. */
export function ShipSheet({ visible, onClose, onShip }: ShipSheetProps) {
  const { t } = useI18n();
  const [mode, setMode] = useState<Shipping['mode']>('self');
  const [name, setName] = useState('');
  const [phone, setPhone] = useState('');
  const isCourier = mode === 'courier';
  const ship = () => {
    const shipping = { mode, name: name.trim(), phone: latinDigits(phone).replace(/[^\d+]/g, '') };
    if (isCourier && (!shipping.name || shipping.phone.length < SHORTEST_PHONE)) {
      showAlert('', t.shipNeedCourier);
      return;
    }
    onClose();
    onShip(shipping);
  };
  return (
    <SheetWindow visible={visible} onClose={onClose}>
      <View style={styles.sheet}>
        <Text role="heading" style={styles.title}>
          {t.shipTitle}
        </Text>
        <Card>
          <Row title={t.shipSelf} checked={!isCourier} onPress={() => setMode('self')} />
          <Sep inset={16} />
          <Row title={t.shipCourier} checked={isCourier} onPress={() => setMode('courier')} />
        </Card>
        {isCourier && (
          <>
            <TextLine label={t.shipCourierName} value={name} onChangeText={setName} maxLength={60} />
            <TextLine
              label={t.shipCourierPhone}
              value={phone}
              onChangeText={setPhone}
              maxLength={20}
              keyboardType="phone-pad"
            />
          </>
        )}
        <Button label={t.orderMarkShipped} onPress={ship} />
        <Button variant="ghost" label={t.cancel} onPress={onClose} />
      </View>
    </SheetWindow>
  );
}

const styles = StyleSheet.create({
  sheet: { gap: space(3), paddingHorizontal: space(5) },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(19), lineHeight: fs(25), color: colors.ink },
});
