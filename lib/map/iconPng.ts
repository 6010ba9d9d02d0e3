/** Whatever is wrong with an icon or its set, the reason stays inside: the app keeps its old set. */
export function badIcons(): Error {
  return new Error('Некорректный набор иконок');
}

const SIZE = 64;
const MOST_BYTES = 65_536;
const MOST_CHARACTERS = 87_384;
/** Whole groups of four, since the length is checked as well. */
const BASE64 = /^[A-Za-z0-9+/]*={0,2}$/;
const SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10];
const CHUNK = { header: 0x49484452, data: 0x49444154, end: 0x49454e44, animation: 0x6163544c };

const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  let rest = byte;
  for (let bit = 0; bit < 8; bit += 1) rest = rest & 1 ? 0xedb88320 ^ (rest >>> 1) : rest >>> 1;
  return rest;
});

function crc32(bytes: Uint8Array): number {
  let sum = 0xffffffff;
  for (const byte of bytes) sum = (CRC_TABLE[(sum ^ byte) & 0xff] ?? 0) ^ (sum >>> 8);
  return (sum ^ 0xffffffff) >>> 0;
}

function hasSoundHeader(bytes: Uint8Array, view: DataView): boolean {
  const [bitDepth = 0, colourType = -1, ...methods] = bytes.subarray(24, 29);
  return (
    SIGNATURE.every((byte, index) => bytes[index] === byte) &&
    view.getUint32(8) === 13 &&
    view.getUint32(12) === CHUNK.header &&
    view.getUint32(16) === SIZE &&
    view.getUint32(20) === SIZE &&
    bitDepth === 8 &&
    [0, 2, 3, 4, 6].includes(colourType) &&
    methods.every((method) => method === 0)
  );
}

/** Every chunk is whole, none animates, and the picture ends where the file does. */
function hasSoundChunks(bytes: Uint8Array, view: DataView): boolean {
  let hasData = false;
  for (let start = 8; start + 12 <= bytes.length;) {
    const length = view.getUint32(start);
    const type = view.getUint32(start + 4);
    const end = start + 12 + length;
    if (length > MOST_BYTES || end > bytes.length || type === CHUNK.animation) return false;
    if (crc32(bytes.subarray(start + 4, end - 4)) !== view.getUint32(end - 4)) return false;
    hasData ||= type === CHUNK.data;
    if (type === CHUNK.end) return length === 0 && end === bytes.length && hasData;
    start = end;
  }
  return false;
}

/** The bytes of an icon, when it is a plain 64 × 64 PNG that every device draws alike. */
export function pngBytes(base64: string): Uint8Array<ArrayBuffer> {
  const isWhole = base64.length <= MOST_CHARACTERS && base64.length % 4 === 0;
  if (!isWhole || !BASE64.test(base64)) throw badIcons();
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  const view = new DataView(bytes.buffer);
  const sound =
    bytes.length >= 45 &&
    bytes.length <= MOST_BYTES &&
    hasSoundHeader(bytes, view) &&
    hasSoundChunks(bytes, view);
  if (!sound) throw badIcons();
  return bytes;
}
