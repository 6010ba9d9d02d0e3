import { sanitizeJpeg } from './sanitizeJpeg';

/** 16 by 12 pixels from a camera's encoder, with the comment "Garage 55.75 37.61". */
const BASELINE =
  '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDABQODxIPDRQSEBIXFRQYHjIhHhwcHj0sLiQySUBMS0dARkVQWnNiUFVtVkVGZIhlbXd7gYKBTmCNl4x9lnN+gXz/2wBDARUXFx4aHjshITt8U0ZTfHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHz//gAUR2FyYWdlIDU1Ljc1IDM3LjYx/8AAEQgADAAQAwEiAAIRAQMRAf/EABYAAQEBAAAAAAAAAAAAAAAAAAQDBf/EABYQAQEBAAAAAAAAAAAAAAAAAAMAAf/EABUBAQEAAAAAAAAAAAAAAAAAAAMF/8QAFxEAAwEAAAAAAAAAAAAAAAAAAAECA//aAAwDAQACEQMRAD8AkaSTSzj3ZJ7tKuRL2Z//2Q==';
/** The same picture in several scans, with tables between them. */
const PROGRESSIVE =
  '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDABQODxIPDRQSEBIXFRQYHjIhHhwcHj0sLiQySUBMS0dARkVQWnNiUFVtVkVGZIhlbXd7gYKBTmCNl4x9lnN+gXz/2wBDARUXFx4aHjshITt8U0ZTfHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHx8fHz/wgARCAAMABADASIAAhEBAxEB/8QAFgABAQEAAAAAAAAAAAAAAAAAAwIE/8QAFQEBAQAAAAAAAAAAAAAAAAAAAgT/2gAMAwEAAhADEAAAAYXMsi//xAAVEAEBAAAAAAAAAAAAAAAAAAABAP/aAAgBAQABBQIYYi//xAAWEQADAAAAAAAAAAAAAAAAAAAAAQL/2gAIAQMBAT8Bdn//xAAVEQEBAAAAAAAAAAAAAAAAAAABAP/aAAgBAgEBPwFL/8QAFBABAAAAAAAAAAAAAAAAAAAAIP/aAAgBAQAGPwIf/8QAFBABAAAAAAAAAAAAAAAAAAAAIP/aAAgBAQABPyEAf//aAAwDAQACAAMAAAAQq//EABURAQEAAAAAAAAAAAAAAAAAAAAB/9oACAEDAQE/ELP/xAAUEQEAAAAAAAAAAAAAAAAAAAAA/9oACAECAQE/EF//xAAWEAEBAQAAAAAAAAAAAAAAAAABABD/2gAIAQEAAT8QwEyb/9k=';

const photo = (base64: string) => Buffer.from(base64, 'base64');
const segment = (code: number, text: string) =>
  Buffer.concat([Buffer.from([0xff, code, 0, text.length + 2]), Buffer.from(text)]);
/** Puts bytes behind the start of the image. */
const withInserted = (base64: string, bytes: Buffer) =>
  Buffer.concat([photo(base64).subarray(0, 2), bytes, photo(base64).subarray(2)]);
const latin1 = (bytes: Uint8Array) => Buffer.from(bytes).toString('latin1');

test('takes out where and with what a photo was made, and leaves the image alone', () => {
  const shot = withInserted(BASELINE, segment(0xe1, 'Exif\0\0GPS 55.75'));
  const clean = sanitizeJpeg(shot);
  expect(latin1(clean)).toContain('JFIF');
  expect(latin1(clean)).not.toMatch(/Exif|Garage/);
  expect(clean).toHaveLength(photo(BASELINE).length - 22);
  expect(sanitizeJpeg(clean)).toEqual(clean);
});

test('keeps a progressive image as it is', () => {
  expect(Buffer.from(sanitizeJpeg(photo(PROGRESSIVE)))).toEqual(photo(PROGRESSIVE));
});

const baseline = photo(BASELINE);
const scanStart = baseline.indexOf(Buffer.from([0xff, 0xda]));

test.each([
  ['a PNG', Buffer.from([0x89, 0x50, 0x4e, 0x47]), 'Фото не является JPEG'],
  ['three bytes', baseline.subarray(0, 3), 'Фото не является JPEG'],
  ['a segment that ends outside', baseline.subarray(0, 30), 'Повреждённый JPEG'],
  ['a length of one', Buffer.from([0xff, 0xd8, 0xff, 0xdb, 0, 1]), 'Повреждённый JPEG'],
  ['nothing but fill bytes', Buffer.from([0xff, 0xd8, 0xff, 0xff]), 'Повреждённый JPEG'],
  ['no scan', baseline.subarray(0, scanStart), 'JPEG не содержит изображение'],
  ['an image cut short', baseline.subarray(0, -1), 'Неполный JPEG'],
  [
    'metadata behind the image',
    Buffer.concat([baseline.subarray(0, -2), segment(0xe1, 'Exif'), Buffer.from([0xff, 0xd9])]),
    'Неожиданные метаданные JPEG',
  ],
])('refuses %s', (_what, bytes, message) => {
  expect(() => sanitizeJpeg(bytes)).toThrow(message);
});

test('holds to 5 MiB exactly', () => {
  const withLength = (length: number) => {
    const padding = Buffer.alloc(length - baseline.length + 22, 0x11);
    return Buffer.concat([baseline.subarray(0, -2), padding, baseline.subarray(-2)]);
  };
  expect(sanitizeJpeg(withLength(5_242_880))).toHaveLength(5_242_880);
  expect(() => sanitizeJpeg(withLength(5_242_881))).toThrow('Фото больше 5 МиБ');
});
