import { labelled } from './labelled';
import { followed, greeted, listed, listedWithAnd } from './listed';

test.each([
  ['en', 'Total: 5', 'Awa, Dan', 'Awa, Dan and Bih', 'Hi, Awa', '3%. Fine.'],
  ['fr', 'Total\u00a0: 5', 'Awa, Dan', 'Awa, Dan et Bih', 'Hi, Awa', '3%. Fine.'],
  ['ar', 'Total: 5', 'Awa، Dan', 'Awa، Dan، Bih', 'Hi، Awa', '3%. Fine.'],
  ['hi', 'Total: 5', 'Awa, Dan', 'Awa, Dan और Bih', 'Hi, Awa', '3%। Fine.'],
  ['ja', 'Total：5', 'Awa、Dan', 'Awa、Dan、Bih', 'Hi、Awa', '3%。Fine.'],
  ['zh', 'Total：5', 'Awa、Dan', 'Awa、Dan、Bih', 'Hi，Awa', '3%。Fine.'],
])('labels, lists, greetings and sentences in "%s" have its own signs', (lang, ...texts) => {
  expect([
    labelled('Total', '5', lang),
    listed(['Awa', 'Dan'], lang),
    listedWithAnd(['Awa', 'Dan', 'Bih'], lang),
    greeted('Hi', 'Awa', lang),
    followed('3%', 'Fine.', lang),
  ]).toEqual(texts);
});
