import { fileName, isRiskyFile, nameOf } from './names';

test.each<[string, boolean]>([
  ['game.APK', true],
  ['photo.jpg.exe', true],
  ['game.apk ', true],
  ['game.apk. .', true],
  ['game.a\u200epk', true],
  ['apk', true],
  ['report.pdf', false],
  ['apk notes.txt', false],
  ['', false],
])('The user is warned before a program is opened, however its name is written: %j', (name, isRisky) => {
  expect(isRiskyFile(name)).toBe(isRisky);
});

test('A received file name can neither escape its folder nor hide its type', () => {
  expect(fileName('../../etc/passwd')).toBe('.._.._etc_passwd');
  expect(fileName(`${'long '.repeat(40)}.pdf`)).toMatch(/^.{96}\.pdf$/);
  // Displayed unchanged, this name would read "holidayexe.jpg".
  expect(nameOf({ meta: { name: 'holiday\u202egpj.exe' } })).toBe('holidaygpj.exe');
});
