/*
 * Holds the English wording of the legal documents as plain data, one entry per document id, each
 * with a title, an intro and numbered sections of paragraphs. documents.ts offers it unchanged as
 * LEGAL.en, and legalLang picks it for every language except French. Names in braces are
 * placeholders that fillLegal replaces, so the text here is not yet what a reader should see. The
 * French set has to keep the same section numbers, paragraph counts and placeholders, so a change
 * of structure must be made in both languages together.
 */
import type { LegalSet } from './types';

/**
 * Each string in p is one paragraph, and list marks such as "•" or "1." inside it are ordinary
 * text; only the number in h counts as the section number. Placeholders belong in intro and p, and
 * their values differ in form: RELEASE_DAYS is a bare number, so "{RELEASE_DAYS} days after you
 * paid" becomes "7 days after you paid", while RETENTION_DELETE brings its unit, so "within
 * {RETENTION_DELETE}" becomes "within 30 days". Other periods, such as 24 hours for statuses, are
 * written out and must be edited in both languages. After new wording, only a changed
 * LEGAL_VERSION makes acceptance be recorded again.
 */
export const english: LegalSet = {
  terms: {
    title: 'Terms of Use',
    intro:
      'These terms are an agreement between you and {COMPANY} (“we”) about Ruzuvavi. Whoever uses Ruzuvavi agrees to them. Please read them: they say what you can expect of us, and what we expect of you.',
    sections: [
      {
        h: '1. Who we are and what belongs to these terms',
        p: [
          'Ruzuvavi is run by {COMPANY}.',
          'Six more documents belong to these terms: the Privacy Policy, the Buyer & Seller Protection Program, the Wallet & Payments Terms, the Seller Terms, the Community Rules, and the Legal Notices & Disclaimers. The Seller Terms apply only to people who open a shop.',
          'You find all of them in the app under Me → Legal, in English and in French.',
        ],
      },
      {
        h: '2. Who may use Ruzuvavi',
        p: [
          'You may use Ruzuvavi if the law of your country lets you agree to these terms yourself. If you are too young for that, a parent or guardian must agree for you and watch over how you use it.',
          'People nearby is only for adults of 18 years and over.',
          'You may not use Ruzuvavi if we have closed an account of yours for breaking the rules, or if the law forbids it to you.',
        ],
      },
      {
        h: '3. Your account and its security',
        p: [
          'An account belongs to one phone number. You sign in with a code that we send to that number, or with a passkey on your phone. Use only a number that is yours, and tell others your true name or the name you are known by.',
          'Never give a sign-in code, your PIN, your backup code or your backup password to anybody. We never ask for them in a chat or a call.',
          'You are responsible for what happens through your account until you tell us that somebody else has got hold of it. Under Me → Linked devices you see who signed in and can log computers out.',
          'We do not know your backup code or your backup password. If you lose them, nobody can open the backup, not even we.',
        ],
      },
      {
        h: '4. The service',
        p: [
          'With Ruzuvavi you write messages, call, share statuses, follow channels, buy and sell, and pay with mobile money. Some functions need a permission of your phone, a certain phone, or a partner of ours, and are missing where that is missing.',
          'We improve Ruzuvavi all the time. Functions can change, and some can end. If something that you paid for ends early, you get back the part that you could not use.',
          'You need an internet connection. Your operator may charge you for the data.',
        ],
      },
      {
        h: '5. What you write and share',
        p: [
          'What you write, record, photograph and share stays yours. You allow us to store it, transmit it and show it to those for whom you meant it, as far as the service needs that, and for as long as it is there.',
          'You are responsible for it. Share only what you may share, and follow the Community Rules.',
          "You may not attack or overload the service, read data automatically, create accounts in bulk, or try to get into other people's accounts.",
        ],
      },
      {
        h: '6. Private messages, marketplace chats and public content',
        p: [
          'Private messages and calls between people and in groups are end-to-end encrypted: only the people in the chat can read or hear them. We cannot.',
          'Marketplace chats, which are chats between a customer and a shop, are locked too, but differently. So that a dispute can be decided, they are kept, cannot be deleted, and can be opened by us with a special key, only when a dispute is reported. Each opening is recorded.',
          'Channels, shop pages, products and reviews are public. Everybody can read them, and we can remove them when they break the rules.',
        ],
      },
      {
        h: '7. Shops, orders and payments',
        p: [
          'Shops on Ruzuvavi belong to the people who run them. When you buy something, your contract is with the seller and not with us.',
          'Payments run over mobile money. The Wallet & Payments Terms say how, and the Buyer & Seller Protection Program says when we hold your money until you have received what you bought.',
        ],
      },
      {
        h: '8. Fees and taxes',
        p: [
          'Messages and calls cost nothing on Ruzuvavi. Whatever costs something shows its price before you agree.',
          'Your mobile-money operator may take fees of its own. Sellers pay the fee of their plan on protected sales.',
          "Each person pays the taxes on what they earn. Prices in shops are the seller's final prices unless the shop says otherwise.",
        ],
      },
      {
        h: '9. Ruzu AI and translation',
        p: [
          'Ruzu AI answers questions, sums up chats and proposes replies. It is a machine and can be wrong. Check what matters, and do not rely on it for health, law or money.',
          'The messages of a chat go to Ruzu AI only when you ask for a summary or a reply, and only after you have agreed.',
          'Messages are translated and voice messages written out on your own phone, where your phone can do that.',
        ],
      },
      {
        h: '10. Suspending, ending and deleting an account',
        p: [
          'You can delete your account at any time under Me → Delete my account. The Privacy Policy says what is removed and what stays.',
          'We can limit or suspend an account that breaks these terms, endangers others or is used for fraud. Where we can, we warn first and say why. You can ask us to look at the decision again.',
          'Money that is still on its way is settled first: an account cannot be deleted before that.',
        ],
      },
      {
        h: '11. Our name and our software',
        p: [
          'The app, its design and the name Ruzuvavi belong to {COMPANY} or are used with permission. You may use the app for what it is made for. You may not copy it, sell it or pass yourself off as us.',
          'Parts of the app come from others under open licences. Those licences apply to those parts.',
        ],
      },
      {
        h: '12. Services of others',
        p: [
          'Some functions use services of other companies, such as mobile-money operators, maps, GIF collections and mini apps. Their own terms apply to them. We choose them with care but do not run them.',
          'A link in a message leads out of Ruzuvavi. We do not check where it leads.',
        ],
      },
      {
        h: '13. No warranty, and the limits of our liability',
        p: [
          'We do our best to keep Ruzuvavi running and safe, but we cannot promise that it always works, is free of errors or keeps every message for ever. Make backups of what matters to you.',
          'We are liable without limit for harm that we cause on purpose or by gross negligence, for harm to life and health, and wherever the law does not allow a limit.',
          'In all other cases we are liable only for harm that was typical and could be foreseen, and not for lost profit. We are not liable for what users do to each other.',
        ],
      },
      {
        h: '14. Your liability',
        p: [
          'If you break these terms or the law on purpose or carelessly and that costs us or others money, you have to make up for it.',
        ],
      },
      {
        h: '15. Changes to these terms',
        p: [
          'We can change these terms when the service or the law changes. The version stands at the top of each document.',
          'We tell you in the app of changes that matter before they apply. If you do not agree, you can delete your account. Whoever goes on using Ruzuvavi after that agrees to the new version.',
        ],
      },
      {
        h: '16. Law and disputes',
        p: [
          'If something went wrong, write to us first. Most things can be settled that way.',
          'What cannot be settled is decided by the courts of {COURT}, under the law that applies there. If the law of the country where you live gives you more protection as a consumer, you keep it.',
        ],
      },
      {
        h: '17. Contact',
        p: ['{COMPANY}', '{ADDRESS}', '{EMAIL}'],
      },
    ],
  },

  privacy: {
    title: 'Privacy Policy',
    intro:
      'Ruzuvavi is made so that we know as little about you as possible. This page says what we do know, what for, who else sees it, and what you can do about it.',
    sections: [
      {
        h: '1. Who is responsible',
        p: ['{COMPANY}, {ADDRESS}, is responsible for your data. Questions about data protection: {EMAIL}.'],
      },
      {
        h: '2. What we collect',
        p: [
          'Account: your phone number, your name and, if you add them, a photo, a line about you and a username. Also your privacy choices, the language of the app, when you last had the app open, and the names of the devices on which you signed in, the last 50 times.',
          'Contacts: if you allow it, the app sends the phone numbers of your address book to our server to find who is on Ruzuvavi. We do not keep those numbers, and the names never leave your phone. Only if you block messages from unknown numbers or silence unknown callers do we keep a list of which accounts are among your contacts, until you turn that off.',
          'Messages and files: we store them so that they reach all devices of the people in the chat. Their content is end-to-end encrypted, and we do not have the keys. We do see who is in a chat, who sent something when, of what kind and how large it is, who read it, reactions and votes, and the names, pictures and descriptions of groups. In a chat with somebody whose app has not made its keys yet, messages are protected on their way but not end-to-end; the app locks the chat as soon as it can.',
          'Calls: who called whom, when and for how long. Sound and picture are encrypted from phone to phone. For two weeks we keep notes on how the connection held, and for 90 days figures on picture quality for each model of phone, without people.',
          'Marketplace chats, shops and orders: chats between customers and shops, orders with what they need for delivery, reviews, and what sellers write about their shop.',
          'Payments: amount, time, purpose, the people, the mobile-money numbers, and the answer of the operator. Your mobile-money PIN is never typed into Ruzuvavi; we do not see it.',
          'People nearby: only if you turn it on, and only for the hour in which you want to be seen, the area of about one kilometre in which you are. Your exact position does not leave your phone. A position that you send in a chat is encrypted like any message.',
          'Device and technical data: the type of phone or browser, the version of the app, and the identifier by which notifications reach you. Our servers see your internet address, as every server does, and use it to stop abuse.',
          'Reports and blocks: whom you blocked, and what you report to us. If you report somebody, you see what goes with the report before you send it.',
          'AI and translation: what you write to Ruzu AI, and the messages that you let it sum up or answer, pass through our server to the AI provider. We do not keep them; we only count how often you ask on a day. Translating messages and writing out voice messages happens on your phone.',
        ],
      },
      {
        h: '3. What we use it for, and why we may',
        p: [
          'To run the service that you asked for: account, messages, calls, orders and payments. Without this data there is no service.',
          'To keep it safe: against fraud, spam and break-ins. This is in our interest and in that of everybody who uses Ruzuvavi.',
          'Because the law wants it: for accounts, taxes and lawful requests of authorities.',
          'Because you said yes: contacts, location, camera, microphone, notifications, People nearby and Ruzu AI. You can take that back at any time, in the app or in the settings of your phone.',
          'We show no advertising from others, do not sell your data, and do not read your messages to learn what you like.',
        ],
      },
      {
        h: '4. Marketplace chats are different',
        p: [
          'A chat with a shop is marked “Market chat”. Its messages are locked for the two of you and for a key that we keep for disputes. We use it only when one of you reports a dispute, and each opening is recorded.',
          'These messages cannot be deleted, so that nobody can make a promise disappear. Until you order, the shop sees you only by a code and not by your name and number.',
        ],
      },
      {
        h: '5. Who else gets data',
        p: [
          'Other users: see what you share with them and what your privacy choices allow. Whoever chats with you can see your phone number, except in marketplace chats before you order.',
          'Companies that work for us, each with only what it needs: for servers and storage, for sign-in codes by SMS, for passing on calls, for notifications, for mobile money, for GIF search and for Ruzu AI. A notification carries no readable text of an encrypted message.',
          'If you turn on the live interpreter in a call, the sound of the call goes to the company that translates it. If you load a GIF, a map or a web page, its provider sees your internet address.',
          'Authorities: only when the law obliges us, and only what we have. We cannot hand over what we cannot read.',
        ],
      },
      {
        h: '6. Data in other countries',
        p: [
          'Our servers and some of the companies that work for us may be in other countries than yours. We choose providers that protect data well and bind them by contract to do so.',
        ],
      },
      {
        h: '7. How long we keep data',
        p: [
          'As long as you have your account, unless something else is said here. Messages that disappear are removed when their time is up, statuses after 24 hours unless you keep them.',
          'Marketplace chats: {RETENTION_MARKET}.',
          'Payment and accounting records, for as long as the law wants: {RETENTION_PAYMENTS}.',
          'When you delete your account, your profile, photo, settings, statuses, stickers, backups and keys are removed. What may remain of them in safety copies of our servers is gone within {RETENTION_DELETE}.',
          'Some things stay: messages that others received from you stay in their chats, orders and payments stay in the books, reviews stay without your name, and a number that somebody blocked stays blocked for them.',
        ],
      },
      {
        h: '8. Your rights and choices',
        p: [
          'Under Me → Privacy you decide who sees your photo, your line, and when you were last online, who can add you to groups, and who can write to you.',
          'You can ask which data we have about you, get a copy, have mistakes corrected, have data deleted, and object to how we use it. Write to {EMAIL}. We answer within one month. To be sure that it is you, we may ask you to write from the app or to confirm your number.',
          'If you think that we do something wrong with your data, you can also complain to the data-protection authority of your country.',
        ],
      },
      {
        h: '9. Security',
        p: [
          'Messages and calls are end-to-end encrypted. Your keys are made on your phone and leave it only sealed: in the backup that only your code opens, or for a device that you link or move to.',
          'You can add a two-step PIN, passkeys and an app lock. No system is perfectly safe. If something happens that endangers your data, we tell you and the authorities as the law wants it.',
        ],
      },
      {
        h: '10. Children',
        p: [
          'Ruzuvavi is not made for children who cannot agree to it themselves. If you are a parent and your child uses Ruzuvavi without your consent, write to us, and we delete the account.',
        ],
      },
      {
        h: '11. Changes and contact',
        p: [
          'When this policy changes in a way that matters, we tell you in the app before the change applies. Questions and requests: {EMAIL}.',
        ],
      },
    ],
  },

  protection: {
    title: 'Buyer & Seller Protection Program',
    intro:
      'When you buy from somebody you do not know, one of you has to trust first. With a protected payment nobody has to: the money waits until you have what you bought.',
    sections: [
      {
        h: '1. What it is',
        p: [
          'The program covers purchases from shops on Ruzuvavi that are paid in the app as a protected payment. Paying an order, and sending money to a shop, are protected by themselves. You recognise it by the shield and the words “Protected payment”.',
        ],
      },
      {
        h: '2. How a protected purchase works',
        p: [
          '1. You pay in the app. The seller sees that the money is there but does not have it yet.',
          '2. The seller delivers, or hands you what you bought.',
          '3. You check it and confirm in the app that you have received it. Only then does the seller get the money.',
          '4. If you neither confirm nor report a problem, the money goes to the seller {RELEASE_DAYS} days after you paid. So report a problem in time, also when the delivery is late.',
        ],
      },
      {
        h: '3. How buyers are protected',
        p: [
          'Report a problem in the app when nothing came, when it is broken, or when it is not what was promised. The money then stays where it is until the matter is decided.',
          'The seller can give the money back at once. If you do not find a solution together, we look at it and aim to decide within {DECISION_DAYS} working days.',
          'If you are right, you get back the whole amount that you paid.',
        ],
      },
      {
        h: '4. How sellers are protected',
        p: [
          'You see that the money is there before you deliver. It cannot be called back behind your back.',
          'A buyer who received everything as promised cannot keep the money waiting for ever: it comes to you when the time is up. If a buyer reports a problem, you are heard before we decide.',
        ],
      },
      {
        h: '5. What is not covered',
        p: [
          '• Payments outside Ruzuvavi, in cash or directly by mobile money, whatever was agreed in the chat.',
          '• Payments that were not protected, such as paying a shop by its QR code when you stand in front of it.',
          '• Money that you send to friends and family.',
          '• Airtime, data bundles and bills.',
          '• A purchase that you confirmed, or that was released because its time was up.',
          '• Goods and services that the Community Rules forbid.',
        ],
      },
      {
        h: '6. Evidence and privacy',
        p: [
          'To decide a dispute we look at the order, the payment and the marketplace chat between the two of you. For that we open the chat with our dispute key, and each opening is recorded. Your other chats stay closed to us.',
          'Keep photos of the parcel and the goods, and the receipt of the delivery. They help to decide quickly.',
        ],
      },
      {
        h: '7. Decisions',
        p: [
          'A person of our team decides, after both sides could say something. The money then goes to the seller or back to the buyer.',
          'Our decision is about the held money only. Both of you can still go to court.',
        ],
      },
      {
        h: '8. Limits and fees',
        p: [
          'The protection is worth as much as you paid, and no more. Buyers pay nothing for it. Sellers pay the fee of their plan, which they see in their business tools.',
          'Whoever abuses the program, for example with false reports, can lose it and their account.',
        ],
      },
      {
        h: '9. How to stay safe',
        p: [
          '• Never pay outside the app because a seller asks you to, even if it is cheaper.',
          '• Look at the reviews and the badge of the shop.',
          '• Confirm only when you hold the goods in your hands.',
          '• Nobody of Ruzuvavi ever asks you for a PIN or a code.',
        ],
      },
    ],
  },

  payments: {
    title: 'Wallet & Payments Terms',
    intro: 'In the wallet you pay, send and receive money over your mobile-money account. These are the rules for it.',
    sections: [
      {
        h: '1. What the wallet is',
        p: [
          'The wallet is not a bank account, and no money lies in it. Each payment goes from one mobile-money account to another; we pass the order on to the payment company that works with the operators.',
          'As long as the app says “Test mode”, no real money moves.',
        ],
      },
      {
        h: '2. Making a payment',
        p: [
          'You see the amount and who gets it before you agree. Your operator then asks you on your phone for your mobile-money PIN. Without it nothing is paid.',
          'A payment can take some minutes. The history shows where it stands. Please do not pay a second time before that is clear.',
          'A payment that was not protected cannot be called back once it has arrived. Check the number and the name.',
        ],
      },
      {
        h: '3. Fees',
        p: [
          'If we charge something for a payment, you see it before you agree. Your operator may take fees of its own, which we do not know and do not receive.',
        ],
      },
      {
        h: '4. Protected payments and refunds',
        p: [
          'The Buyer & Seller Protection Program says how protected payments work and when you get your money back. Refunds go to the mobile-money number from which you paid.',
          'If money was taken from you and did not arrive, we find out with the operator what happened, and you get it back if it cannot be delivered.',
        ],
      },
      {
        h: '5. Airtime, bills and mini apps',
        p: [
          'Airtime, data bundles and bills are delivered by the operator or the company whose bill it is. Check the phone number and the customer number: what was delivered to a wrong number cannot be called back.',
          'Mini apps are made by partners. A mini app can ask for a payment, but only you can agree to it, on our own payment screen.',
        ],
      },
      {
        h: '6. Checks and safety',
        p: [
          'There are limits for each payment and each day. You can lower them, and freeze the wallet at once if your phone is lost. A higher limit begins only after a while, so that a thief gains nothing by it.',
          'We can check, delay or refuse a payment that looks like fraud, and we must do so where the law against money laundering wants it.',
        ],
      },
      {
        h: '7. What you are responsible for',
        p: [
          'Use only a mobile-money account that is yours. Keep your PIN to yourself. Tell your operator and us at once when your phone or SIM card is lost.',
          'Do not use the wallet for forbidden goods, for betting without a licence, or for money whose origin you hide.',
        ],
      },
      {
        h: '8. Help with a payment',
        p: [
          'Write to {EMAIL} and give the reference of the order or the payment. You find it in the history of the wallet.',
        ],
      },
    ],
  },

  sellers: {
    title: 'Seller Terms',
    intro: 'These terms apply in addition when you open a shop on Ruzuvavi.',
    sections: [
      {
        h: '1. Your shop',
        p: [
          'Give your shop a true name, describe what you sell as it is, and show your own photos. You need the permits that the law asks for your trade.',
          'What you write about your shop and your products is public. You are the seller, with all duties that the law gives to sellers.',
        ],
      },
      {
        h: '2. Orders and delivery',
        p: [
          'Answer orders soon: accept them or decline them. Whoever accepts must deliver what was ordered, at the price and in the time that was agreed.',
          'Say honestly when something is late. Take back what is faulty or not as described.',
        ],
      },
      {
        h: '3. Payments only inside the app',
        p: [
          'For orders on Ruzuvavi, ask for payment only through Ruzuvavi. Whoever sends customers to other ways of paying takes their protection away and can lose the shop.',
          'The money of a protected payment reaches you when the customer confirms, or when the time for complaints is over.',
        ],
      },
      {
        h: '4. Plans and fees',
        p: [
          'A shop is free up to a number of products. Paid plans offer more. The price, the length and the fee on protected sales stand in your business tools before you choose.',
          'A plan ends by itself when its time is up. A plan that has begun is not paid back, unless we end it without your fault.',
        ],
      },
      {
        h: '5. Customers and their data',
        p: [
          'You see customers by a code until they order. Use what you learn about them only for their order. Do not collect it, do not pass it on, and do not write to them for other purposes unless they want it.',
          'Messages in marketplace chats are kept and cannot be deleted. They can be opened by us when a dispute is reported.',
        ],
      },
      {
        h: '6. Reviews',
        p: [
          'Customers who ordered can review your shop. Do not write reviews of yourself, do not buy them, and do not put customers under pressure. We remove reviews that break the rules, not those that are only bad.',
        ],
      },
      {
        h: '7. Suspension',
        p: [
          'We can hide or close a shop that cheats customers, sells forbidden things or often fails to deliver. Orders that are open must still be delivered or paid back. You can ask us to look at the decision again.',
        ],
      },
      {
        h: '8. Badges are no guarantee',
        p: [
          'A badge says that certain conditions were met when it was given. It does not mean that we vouch for your shop or your products, and you may not say so.',
        ],
      },
    ],
  },

  rules: {
    title: 'Community Rules',
    intro: 'These rules apply everywhere on Ruzuvavi: in chats, groups, channels, statuses, calls and shops.',
    sections: [
      {
        h: '1. What is forbidden',
        p: [
          '• Violence, threats, and calls for them.',
          '• Anything that harms children or shows them sexually. We report it to the authorities.',
          '• Hatred against people because of their origin, people, religion, sex, disability or way of life.',
          '• Harassing, blackmailing or exposing somebody, and sharing intimate pictures without consent.',
          "• Fraud: false shops, false prizes, false investments, false jobs, and asking for other people's codes or PINs.",
          '• Passing yourself off as another person, a company, an authority or our team.',
          '• Spam: unwanted advertising, mass messages and accounts made by machines.',
          '• False reports that can endanger people, for example about health, elections or unrest.',
          "• Sharing other people's private data or works without the right to do so.",
          "• Malicious programs, and attacks on the service or on other people's accounts.",
        ],
      },
      {
        h: '2. What may not be sold',
        p: [
          "Weapons, ammunition and explosives; drugs; medicines without a permit; people, organs and sexual services; protected animals and parts of them; stolen or forged goods; forged papers and money; accounts, SIM cards registered to others and other people's data; and everything else that the law forbids to sell.",
        ],
      },
      {
        h: '3. Reporting',
        p: [
          'You can report a message, a person, a group, a channel or a shop in its menu. You see what is sent to us. The other person does not learn who reported them.',
          'Because private messages are encrypted, we see of them only what you send along with a report. If somebody is in danger, call the police first.',
        ],
      },
      {
        h: '4. What we do',
        p: [
          'We look at reports and decide by how serious a breach is: a warning, removing public content, limits, or closing the account. In serious cases we close it at once and inform the authorities.',
          'If you think that we were wrong, write to {EMAIL}. Somebody who did not take the first decision then looks at it.',
        ],
      },
    ],
  },

  legal: {
    title: 'Legal Notices & Disclaimers',
    intro: 'What Ruzuvavi can do, what it cannot do, and what you should not rely on it for.',
    sections: [
      {
        h: '1. No promise that everything always works',
        p: [
          'We provide Ruzuvavi as it is. We do not promise that it can always be reached, is always fast or has no errors.',
        ],
      },
      {
        h: '2. Not for emergencies',
        p: [
          "You cannot call the police, an ambulance or the fire brigade with Ruzuvavi. Use your phone's own calls for that.",
        ],
      },
      {
        h: '3. The marketplace',
        p: [
          'We run the place where buyers and sellers meet. We do not own, check, store or deliver the goods, and are not a party to the sale.',
        ],
      },
      {
        h: '4. Not a bank, and no advice',
        p: [
          'We are not a bank and keep no deposits. Tontines are agreements between their members: we count and remind, but do not guarantee that everybody pays.',
          'Nothing in Ruzuvavi is advice on money, law, taxes or health.',
        ],
      },
      {
        h: '5. What is encrypted, and what is not',
        p: [
          'End-to-end encrypted: messages, photos, videos, voice messages, files, positions and statuses between people and in groups, and calls.',
          'Locked, but open to us in a dispute: marketplace chats.',
          'Not end-to-end encrypted: channels, shops, products, reviews, your profile, names and pictures of groups, reactions and votes, what you write to Ruzu AI, and who writes to whom and when.',
          'Encryption does not help against somebody who holds your unlocked phone, or against a person in the chat who passes something on.',
        ],
      },
      {
        h: '6. AI and translation',
        p: [
          'Answers, summaries, proposed replies, captions and translations are made by machines. They can be wrong, incomplete or offensive.',
        ],
      },
      {
        h: '7. Meeting people',
        p: [
          'We do not check who people are. If you meet somebody whom you know only from Ruzuvavi, do so in a public place by day, and tell a friend.',
        ],
      },
      {
        h: '8. Others',
        p: [
          'We are not responsible for operators, mini apps, web pages and other services that are not ours, even if the app leads to them.',
        ],
      },
      {
        h: '9. Intellectual property',
        p: [
          'Names and marks of others belong to their owners. If somebody uses your work or your mark on Ruzuvavi without permission, write to {EMAIL} and say what it is, where it stands, and how you can show that it is yours. We remove what is rightly complained about.',
        ],
      },
      {
        h: '10. Your rights as a consumer',
        p: ['Nothing in our documents takes away rights that the law gives you and that cannot be given up.'],
      },
      {
        h: '11. What nobody can prevent',
        p: [
          'We are not liable for failures that we could not prevent with reasonable care, such as power cuts, failures of networks and operators, orders of authorities, disasters or unrest.',
        ],
      },
      {
        h: '12. Where Ruzuvavi is available',
        p: [
          'Not every function is there in every country, on every phone and in every language. The legal documents exist in English and French.',
        ],
      },
    ],
  },
};
