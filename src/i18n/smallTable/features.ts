import type { SmallTexts } from '../types';

export const features = {
  // Contacts joining the service
  contactJoinedTitle: ['Contacts joining Ruzuvavi', 'Contacts qui rejoignent Ruzuvavi'],
  contactJoinedHint: [
    'Get a notification when someone from your phone contacts joins. You can turn this off any time.',
    'Recevez une notification quand une personne des contacts de votre téléphone arrive sur Ruzuvavi. Vous pouvez la désactiver à tout moment.',
  ],
  contactJoinedOne: ['{name} is now on Ruzuvavi', '{name} est maintenant sur Ruzuvavi'],
  contactJoinedMany: ['{n} of your contacts joined Ruzuvavi', '{n} de vos contacts ont rejoint Ruzuvavi'],

  // A language in the menu that has no texts of its own
  textsInEnglish: ['Texts in English for now', 'Textes en anglais pour le moment'],

  // Seller desk tabs and the wide-screen side bar
  myShop: ['My shop', 'Ma boutique'],
  dashboard: ['Dashboard', 'Tableau de bord'],
  ordersCustomers: ['Orders & customers', 'Commandes et clients'],
  products: ['Products', 'Produits'],
  sales: ['Sales', 'Ventes'],
  profileSettings: ['Profile & settings', 'Profil et paramètres'],
  tabBusiness: ['Business', 'Espace pro'],
  tabOrders: ['Orders', 'Commandes'],

  // Empty chat pane of the wide layout
  pickChatTitle: ['Select a chat', 'Choisissez une discussion'],
  pickChatBody: ['Pick a chat on the left to read it here.', 'Choisissez une discussion à gauche pour la lire ici.'],

  // Shop message notifications
  shopNotify: ['Shop message notifications', 'Notifications des messages de la boutique'],
  shopNotifyHint: [
    'When off, customer messages arrive silently: no sound, no banner. You still see them (with a badge) when you open the app. Switch off to keep your private life free of the shop.',
    "Si c'est désactivé, les messages des clients arrivent en silence : ni son, ni bannière. Vous les voyez quand même (avec une pastille) quand vous ouvrez l'application. Désactivez pour que la boutique ne dérange pas votre vie privée.",
  ],

  // Status: muting, replies and sharing permission
  stMute: ['Mute updates', 'Masquer ses statuts'],
  stMutedHint: [
    "You won't see their status updates. They are not told.",
    "Vous ne verrez plus les statuts de cette personne. Elle n'en est pas informée.",
  ],
  stUnmute: ['Unmute', 'Ne plus masquer'],
  stMutedTitle: ['Muted updates', 'Statuts masqués'],
  stInteract: ['Replies and sharing', 'Réponses et partage'],
  stReplyTitle: ['Who can reply to my status', 'Qui peut répondre à mon statut'],
  stReplyAll: ['Everyone who sees it', 'Tous ceux qui le voient'],
  stReplySome: ['Only some people', 'Seulement certaines personnes'],
  stReplyNone: ['Nobody', 'Personne'],
  stReplyHint: [
    'Applies to status updates you post from now on. Reactions count as replies. With “Nobody”, your status works like a notice board.',
    "Vaut pour les statuts que vous publiez à partir de maintenant. Les réactions comptent comme des réponses. Avec « Personne », votre statut devient un simple panneau d'affichage.",
  ],
  stReplyPick: ['People who can reply', 'Personnes qui peuvent répondre'],
  stShareToggle: ['Let people share my status', 'Autoriser le partage de mon statut'],
  stShareHint: ['People who see it can send it on.', "Les personnes qui le voient peuvent l'envoyer à d'autres."],
  stRepliesOff: ['Replies are turned off for this status', 'Les réponses sont désactivées pour ce statut'],
  stShare: ['Share', 'Partager'],

  // Video trimmer
  trimTitle: ['Trim video', 'Couper la vidéo'],
  trimHint: [
    'Drag the box to choose the part to post (up to {n} s).',
    'Déplacez le cadre pour choisir la partie à publier ({n} s au maximum).',
  ],
  trimUse: ['Use this part', 'Utiliser cette partie'],
  trimFailed: [
    'Could not trim this video. Try another one.',
    "Cette vidéo n'a pas pu être coupée. Essayez-en une autre.",
  ],

  // Status: sharing a status onward
  stAddMine: ['Add to my status', 'Ajouter à mon statut'],
  stSendFriends: ['Send to friends', 'Envoyer à des amis'],
  stShareOut: ['Share outside Ruzuvavi', 'Partager en dehors de Ruzuvavi'],
  stPosted: ['Added to your status.', 'Ajouté à votre statut.'],
  stShareTitle: ['What people can do with my status', 'Ce que les autres peuvent faire avec mon statut'],
  stRepostToggle: ['Add it to their own status', "L'ajouter à leur propre statut"],
  stRepostHint: [
    'People who see it can post it again on their own status.',
    'Les personnes qui le voient peuvent le publier à nouveau sur leur propre statut.',
  ],
  stFriendsToggle: ['Send it to their friends', "L'envoyer à leurs amis"],
  stFriendsHint: [
    'They can send it to their friends in Ruzuvavi chats.',
    "Elles peuvent l'envoyer à leurs amis dans des discussions Ruzuvavi.",
  ],
  stOutsideToggle: ['Share it outside Ruzuvavi', 'Le partager en dehors de Ruzuvavi'],
  stOutsideHint: [
    "They can share it through other apps. This can't stop screenshots or another phone's camera.",
    "Elles peuvent le partager avec d'autres applications. Cela n'empêche pas les captures d'écran ni les photos prises avec un autre téléphone.",
  ],

  // Camera
  camFlash: ['Flash', 'Flash'],
  camFlip: ['Switch camera', 'Changer de caméra'],
  camGallery: ['Gallery', 'Galerie'],
  camPhoneApp: ["Use the phone's camera app", "Utiliser l'appareil photo du téléphone"],
  camPhoneAppHint: [
    "Take photos and videos with your phone's own camera app instead of Ruzuvavi's camera.",
    "Prenez vos photos et vos vidéos avec l'application photo de votre téléphone au lieu de la caméra de Ruzuvavi.",
  ],

  // Notes to self
  notesName: ['Notes to self', 'Mes notes'],
  notesSub: ['Only you can see this chat', 'Vous seul voyez cette discussion'],
  seenShort: ['seen {when}', 'vu {when}'],
  notesMenu: ['Message yourself', "M'écrire à moi-même"],

  // Voice status
  vsTitle: ['Voice status', 'Statut vocal'],
  vsTap: ['Tap to start recording', "Appuyez pour commencer l'enregistrement"],
  vsStop: ['Tap to stop', 'Appuyez pour arrêter'],
  vsAgain: ['Record again', 'Enregistrer à nouveau'],
  vsPost: ['Post', 'Publier'],
  vsShort: ['That was too short. Try again.', "C'était trop court. Réessayez."],

  // Optional extras
  xTitle: ['Extra features', 'Fonctions en plus'],
  xIntro: [
    'Switch each extra on or off. It only changes this phone.',
    'Activez ou désactivez chaque fonction. Cela ne change que ce téléphone.',
  ],
  xRowHint: ['Share-in, shortcuts, close friends…', 'Partage vers Ruzuvavi, raccourcis, amis proches…'],
  xShare: ['Share to Ruzuvavi from other apps', "Partager vers Ruzuvavi depuis d'autres applications"],
  xShareHint: [
    'Ruzuvavi appears in the Share menu of other apps, so you can send photos, videos, files and links to a chat.',
    'Ruzuvavi apparaît dans le menu « Partager » des autres applications : vous pouvez ainsi envoyer des photos, des vidéos, des fichiers et des liens dans une discussion.',
  ],
  xSilence: ['Silence unknown callers', 'Ne pas faire sonner les inconnus'],
  xSilenceHint: [
    'Calls from people who are not in your contacts and never wrote with you do not ring. They still show in your call history.',
    "Les appels des personnes qui ne sont pas dans vos contacts et n'ont jamais discuté avec vous ne sonnent pas. Ils apparaissent quand même dans l'historique des appels.",
  ],
  xQuick: ['Icon shortcuts', "Raccourcis de l'icône"],
  xQuickHint: [
    'Press and hold the Ruzuvavi icon for New message, Voice status, Notes and Text status.',
    "Appuyez longuement sur l'icône de Ruzuvavi pour Nouveau message, Statut vocal, Mes notes et Statut texte.",
  ],
  xClose: ['Close friends for status', 'Amis proches pour les statuts'],
  xCloseHint: [
    'Adds a “Close friends” choice in status privacy.',
    'Ajoute le choix « Amis proches » à la confidentialité des statuts.',
  ],
  xHideLocked: ['Hide the Locked chats row', 'Masquer la ligne Discussions verrouillées'],
  xHideLockedHint: [
    'The row disappears from your chat list. To open your locked chats, type 🔒 in the search box.',
    'La ligne disparaît de votre liste de discussions. Pour ouvrir vos discussions verrouillées, écrivez 🔒 dans la recherche.',
  ],
  xHours: ['Shop opening hours', 'Horaires des boutiques'],
  xHoursHint: [
    'Shows “Open now” or “Closed” on shop pages, from the opening hours the shop set (Business tools → Auto-reply).',
    "Affiche « Ouvert » ou « Fermé » sur les pages des boutiques, d'après les horaires d'ouverture choisis par la boutique (Outils pro → Réponse automatique).",
  ],

  // Share-in and close friends
  siTitle: ['Share with…', 'Partager avec…'],
  cfMode: ['Close friends only', 'Amis proches seulement'],
  cfList: ['Close friends', 'Amis proches'],

  // Shop opening hours
  hrOpen: ['Open now · until {t}', "Ouvert · jusqu'à {t}"],
  hrClosed: ['Closed · opens {d} {t}', 'Fermé · ouvre {d} à {t}'],
  hrClosed0: ['Closed', 'Fermé'],
  hrToday: ['today', "aujourd'hui"],

  // Launcher shortcuts
  qaMsg: ['New message', 'Nouveau message'],
  qaVoice: ['Voice status', 'Statut vocal'],
  qaText: ['Text status', 'Statut texte'],

  // Messages that cannot be forwarded
  nofwd: ["Send, can't be forwarded", 'Envoyer sans transfert possible'],
  nofwdHint: [
    'Nobody can forward or share this message from Ruzuvavi',
    'Personne ne peut transférer ou partager ce message depuis Ruzuvavi',
  ],
  nofwdTag: ["Can't be forwarded", 'Transfert impossible'],

  // Online status
  hideOnline: ["Hide when I'm online", 'Masquer quand je suis en ligne'],
  hideOnlineHint: [
    'People can still see your last seen, but not the live “online”.',
    'Les autres peuvent encore voir votre dernière connexion, mais pas « en ligne » en direct.',
  ],

  // Read receipts per chat
  rcTitle: ['Read receipts in this chat', 'Confirmations de lecture dans cette discussion'],
  rcAuto: ['Follow my general setting', 'Suivre mon choix général'],
  rcAutoHint: ['Privacy > Read receipts', 'Confidentialité > Confirmations de lecture'],
  rcOn: ['Show', 'Afficher'],
  rcOff: ['Hide', 'Masquer'],
  rcOffHint: [
    "They won't see when you read, and you won't see when they read.",
    "L'autre personne ne verra pas quand vous lisez, et vous ne verrez pas quand elle lit.",
  ],

  // Orders paid outside the app
  odBuyerConfirms: [
    'Not paid in the app: the buyer confirms the delivery ("I received it"). Agree on the cash payment with them.',
    "Pas payée dans l'application : l'acheteur confirme la livraison (« J'ai bien reçu »). Mettez-vous d'accord avec lui pour le paiement en espèces.",
  ],

  // Risky files
  fileRiskTitle: ['Open this file?', 'Ouvrir ce fichier ?'],
  fileRiskBody: [
    'This kind of file can install an app or run a program on your phone. Only open it if you know the person and expect it.',
    "Ce type de fichier peut installer une application ou lancer un programme sur votre téléphone. Ouvrez-le seulement si vous connaissez la personne et si vous l'attendiez.",
  ],
  fileRiskCancel: ['Cancel', 'Annuler'],
  fileRiskOpen: ['Open anyway', 'Ouvrir quand même'],

  // Transfer code
  transferValid: ['This code works for 15 minutes.', 'Ce code est valable 15 minutes.'],
  deletedAccount: ['Deleted account', 'Compte supprimé'],
  backupDamaged: [
    'The backup is incomplete and cannot be opened. Try again later, or skip to start without your old chats.',
    'La sauvegarde est incomplète et ne peut pas être ouverte. Réessayez plus tard, ou passez pour commencer sans vos anciennes discussions.',
  ],
  backupReplaced: [
    "The last backup hasn't been restored on this phone, and a new one will replace it. To keep the chats in it, restore them first.",
    "La dernière sauvegarde n'a pas été restaurée sur ce téléphone, et une nouvelle la remplacera. Pour garder les discussions qu'elle contient, restaurez-les d'abord.",
  ],
  transferFailedHint: [
    'The code could not be made safely. Check your connection and try again.',
    "Le code n'a pas pu être créé de façon sûre. Vérifiez votre connexion et réessayez.",
  ],

  // Route error screen
  errOops: ['Oops!', 'Oups !'],
  errWrong: ['Something went wrong.', 'Il y a eu un problème.'],

  // Update prompts
  updAvailTitle: ['A new version of Ruzuvavi is available', 'Une nouvelle version de Ruzuvavi est disponible'],
  updAvailButton: ['Download', 'Télécharger'],
  updAvailLater: ['Not now', 'Pas maintenant'],
  updNeededTitle: ['Please update Ruzuvavi', 'Mettez Ruzuvavi à jour'],
  updNeededBody: [
    'This version is too old to work safely. Install the new version to keep chatting.',
    'Cette version est trop ancienne pour marcher en toute sécurité. Installez la nouvelle version pour continuer à discuter.',
  ],
  updNeededButton: ['Get the new version', 'Obtenir la nouvelle version'],
} satisfies SmallTexts;
