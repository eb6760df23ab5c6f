import { StyleSheet, Text, View } from 'react-native';
import { money } from '@/foundation/text/money';
import { Button, IconButton, Tap } from '@/foundation/ui/kit';
import { TextLine } from '@/foundation/ui/TextLine';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { labelled } from '@/i18n/labelled';
import { isPayable } from '../order/orderActions';
import { ProductPhoto } from '../ProductPhoto';
import { productPhotos } from '../products';
import { ShopWindow } from '../ShopWindow';
import { type CartLine, LONGEST_NOTE, lacksChoice, totalOf } from './cart';
import type { ShopLook } from './shopLook';

interface Delivery {
  note: string;
  address: string;
}

const LONGEST_ADDRESS = 200;

interface CartSheetProps {
  lines: readonly CartLine[];
  /** Products in the cart that can't be ordered now. */
  gone: readonly CartLine[];
  look: ShopLook;
  /** State of the parent screen, so that closing the sheet keeps what the user typed. */
  delivery: Delivery;
  onDelivery: (delivery: Delivery) => void;
  onChange: (key: string, by: number) => void;
  sending: boolean;
  onSend: () => void;
  onClose: () => void;
}

export function CartSheet(props: CartSheetProps) {
  const { lines, gone, look, delivery, onDelivery, onChange, sending, onSend, onClose } = props;
  const { t, lang } = useI18n();
  const total = totalOf(lines);
  return (
    <ShopWindow
      title={t.yourOrder}
      onClose={onClose}
      foot={<Button label={t.sendOrder} disabled={!lines.length} busy={sending} onPress={onSend} />}
    >
      <View style={styles.card}>
        {lines.map((line) => (
          <Line key={line.key} line={line} onChange={onChange} />
        ))}
        {gone.map((line) => {
          const { key, product, choices, qty } = line;
          return (
            <View key={key} style={styles.line}>
              <ProductPhoto path={productPhotos(product)[0]} style={[styles.photo, styles.faded]} />
              <View style={styles.words}>
                <Text numberOfLines={2} style={styles.name}>
                  {product.name}
                </Text>
                {!!choices && <Text style={styles.choices}>{choices}</Text>}
                <Text style={styles.gone}>{lacksChoice(line) ? look.choose : look.gone}</Text>
              </View>
              <IconButton
                icon="trash"
                label={labelled(t.delete, product.name, lang)}
                onPress={() => onChange(key, -qty)}
                color={colors.muted}
              />
            </View>
          );
        })}
        <View style={styles.total}>
          <Text style={styles.totalText}>{t.total}</Text>
          <Text style={styles.totalText}>{isolateNumber(money(total, lang))}</Text>
        </View>
      </View>
      <View style={styles.fields}>
        <TextLine
          multiline
          label={look.notePlaceholder}
          value={delivery.note}
          maxLength={LONGEST_NOTE}
          onChangeText={(note) => onDelivery({ ...delivery, note })}
        />
        <TextLine
          multiline
          label={look.addressPlaceholder}
          value={delivery.address}
          maxLength={LONGEST_ADDRESS}
          onChangeText={(address) => onDelivery({ ...delivery, address })}
        />
      </View>
      {isPayable(total) && <Text style={styles.how}>{t.orderHow}</Text>}
    </ShopWindow>
  );
}

function Line({ line, onChange }: { line: CartLine; onChange: CartSheetProps['onChange'] }) {
  const { lang } = useI18n();
  const { key, product, choices, qty } = line;
  const step = (sign: string, by: number) => (
    <Tap
      role="button"
      aria-label={`${product.name} ${sign}`}
      hitSlop={4}
      onPress={() => onChange(key, by)}
      style={({ pressed }) => [styles.step, pressed && styles.pressed]}
    >
      <Text style={styles.sign}>{sign}</Text>
    </Tap>
  );
  return (
    <View style={styles.line}>
      <ProductPhoto path={productPhotos(product)[0]} style={styles.photo} />
      <View style={styles.words}>
        <Text numberOfLines={2} style={styles.name}>
          {product.name}
        </Text>
        {!!choices && <Text style={styles.choices}>{choices}</Text>}
        <View style={styles.below}>
          <View style={styles.steps}>
            {step('−', -1)}
            <Text aria-live="polite" style={styles.qty}>
              {qty}
            </Text>
            {step('+', 1)}
          </View>
          <Text style={styles.amount}>{isolateNumber(money((product.price ?? 0) * qty, lang))}</Text>
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { padding: space(4), gap: space(4), borderRadius: radius.lg, backgroundColor: colors.surface },
  line: { flexDirection: 'row', gap: space(3) },
  photo: { width: 64, height: 64, borderRadius: radius.sm },
  faded: { opacity: 0.45 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  name: {
    alignSelf: 'flex-start',
    fontFamily: fonts.bodySemi,
    fontSize: fs(16),
    lineHeight: fs(21),
    color: colors.ink,
  },
  choices: {
    alignSelf: 'flex-start',
    fontFamily: fonts.body,
    fontSize: fs(14),
    lineHeight: fs(19),
    color: colors.muted,
  },
  gone: { alignSelf: 'flex-start', fontFamily: fonts.bodyBold, fontSize: fs(14), color: colors.danger },
  // A long amount moves to a line of its own.
  below: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: space(2),
    marginTop: space(1),
  },
  steps: { flexDirection: 'row', alignItems: 'center' },
  step: {
    width: 36,
    height: 36,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  pressed: { opacity: 0.7 },
  sign: { fontFamily: fonts.bodyBold, fontSize: fs(20), lineHeight: fs(24), color: colors.primary },
  qty: { minWidth: 32, fontFamily: fonts.bodyBold, fontSize: fs(16), color: colors.ink, textAlign: 'center' },
  amount: { marginStart: 'auto', fontFamily: fonts.bodySemi, fontSize: fs(15.5), color: colors.ink },
  total: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    columnGap: space(3),
    paddingTop: space(4),
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  totalText: { fontFamily: fonts.bodyBold, fontSize: fs(18), color: colors.ink },
  fields: { gap: space(3), marginTop: space(4) },
  how: { marginTop: space(4), fontFamily: fonts.body, fontSize: fs(14), lineHeight: fs(20), color: colors.muted },
});
