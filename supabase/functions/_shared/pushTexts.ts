/** The texts of notifications in the reader's language. Messages are encrypted, so they are never included. */
export type PushText = 'message' | 'signIn' | 'call';

const TEXTS: Record<string, Record<PushText, string>> = {
  en: { message: 'New message', signIn: 'New sign-in to your account', call: 'Incoming call' },
  fr: { message: 'Nouveau message', signIn: 'Nouvelle connexion à votre compte', call: 'Appel entrant' },
  es: { message: 'Mensaje nuevo', signIn: 'Nuevo inicio de sesión en tu cuenta', call: 'Llamada entrante' },
  pt: { message: 'Nova mensagem', signIn: 'Novo acesso à sua conta', call: 'Chamada recebida' },
  it: { message: 'Nuovo messaggio', signIn: 'Nuovo accesso al tuo account', call: 'Chiamata in arrivo' },
  de: { message: 'Neue Nachricht', signIn: 'Neue Anmeldung bei deinem Konto', call: 'Eingehender Anruf' },
  nl: { message: 'Nieuw bericht', signIn: 'Nieuwe aanmelding bij je account', call: 'Inkomende oproep' },
  pl: { message: 'Nowa wiadomość', signIn: 'Nowe logowanie na Twoje konto', call: 'Połączenie przychodzące' },
  tr: { message: 'Yeni mesaj', signIn: 'Hesabında yeni oturum açıldı', call: 'Gelen arama' },
  ru: { message: 'Новое сообщение', signIn: 'Новый вход в ваш аккаунт', call: 'Входящий звонок' },
  uk: { message: 'Нове повідомлення', signIn: 'Новий вхід у ваш обліковий запис', call: 'Вхідний дзвінок' },
  ar: { message: 'رسالة جديدة', signIn: 'تسجيل دخول جديد إلى حسابك', call: 'مكالمة واردة' },
  zh: { message: '新消息', signIn: '您的账号有新的登录', call: '来电' },
  ja: { message: '新しいメッセージ', signIn: 'アカウントに新しいログインがありました', call: '着信' },
  ko: { message: '새 메시지', signIn: '계정에 새로운 로그인이 있습니다', call: '수신 전화' },
  vi: { message: 'Tin nhắn mới', signIn: 'Tài khoản của bạn vừa được đăng nhập', call: 'Cuộc gọi đến' },
  hi: { message: 'नया संदेश', signIn: 'आपके खाते में नया साइन-इन', call: 'इनकमिंग कॉल' },
  id: { message: 'Pesan baru', signIn: 'Login baru ke akun Anda', call: 'Panggilan masuk' },
  sw: { message: 'Ujumbe mpya', signIn: 'Kuingia kupya kwenye akaunti yako', call: 'Simu inayoingia' },
};

export const pushText = (lang: string, text: PushText): string => (TEXTS[lang] ?? TEXTS.en!)[text];
