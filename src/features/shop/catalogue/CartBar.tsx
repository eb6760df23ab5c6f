import { router, useNavigation } from 'expo-router';
import { type Dispatch, type SetStateAction, useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { money } from '@/foundation/text/money';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { inOrder } from '@/i18n/inOrder';
import { isUnknownBlocked } from '@/messaging/chatService';
import { useSession } from '@/session/SessionProvider';
import type { Product } from '../products';
import { CartSheet } from './CartSheet';
import { type Cart, cartLines, changeQty, countOf, totalOf } from './cart';
import { sendOrder, type Unanswered } from './ordering';
import type { ShopLook } from './shopLook';

interface CartBarProps {
  owner: string;
  cart: Cart;
  setCart: Dispatch<SetStateAction<Cart>>;
  products: readonly Product[];
  look: ShopLook;
}

const NOTHING = { note: '', address: '' };

/** Bar at the bottom of a shop while the cart has items. Opens the order. */
export function CartBar({ owner, cart, setCart, products, look }: CartBarProps) {
  const { t, lang } = useI18n();
  const myId = useSession().user?.id;
  const [isOpen, setOpen] = useState(false);
  const [delivery, setDelivery] = useState(NOTHING);
  const [unanswered] = useState<Unanswered>(() => new Map());
  const { busy, run } = useOneAtATime();
  const navigation = useNavigation();
  const lines = cartLines(cart, products);
  const count = countOf(lines);

  const send = () =>
    run(async () => {
      if (!myId || !count) return;
      try {
        const next = await sendOrder(myId, owner, lines, delivery, unanswered);
        // Products added while the order was being sent are not part of it.
        setCart((now) => [...cart].reduce((left, [key, qty]) => changeQty(left, key, -qty), now));
        setDelivery(NOTHING);
        setOpen(false);
        // The user may have left this screen while the order was being sent.
        if (navigation.isFocused()) router.push(next);
      } catch (error) {
        showAlert('', isUnknownBlocked(error) ? t.unknownBlockedYou : t.orderFailed);
      }
    });

  return (
    <>
      {count > 0 && (
        <Tap
          role="button"
          onPress={() => setOpen(true)}
          style={({ pressed }) => [styles.cart, pressed && styles.pressed]}
        >
          <Text style={styles.cartText}>{t.viewOrder(count)}</Text>
          <Text style={styles.cartText}>{inOrder(money(totalOf(lines), lang))}</Text>
        </Tap>
      )}
      {isOpen && (
        <CartSheet
          lines={lines}
          look={look}
          delivery={delivery}
          onDelivery={setDelivery}
          onChange={(key, by) => setCart((old) => changeQty(old, key, by))}
          sending={busy}
          onSend={send}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  cart: {
    position: 'absolute',
    start: space(4),
    end: space(4),
    bottom: space(4),
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space(3),
    minHeight: 58,
    paddingHorizontal: space(5),
    borderRadius: radius.lg,
    backgroundColor: colors.primary,
    boxShadow: '0px 6px 20px rgba(34,24,18,0.3)',
  },
  pressed: { opacity: 0.9 },
  cartText: { fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.white },
});
