/*
 * The usual compact text form of a line: the steps from point to point as printable characters,
 * here in thousandths of a degree, latitude first.
 */

export type Position = [longitude: number, latitude: number];

const STEPS_PER_DEGREE = 1000;

/**
 * The sign moves to the lowest bit: 5 becomes 10, -5 becomes 9. Then five bits at a time go out,
 * lowest first, with 0x20 marking that more follow. A step of 100 becomes 200, which gives 8 with
 * the mark and then 6: "gE".
 */
function encodeStep(step: number): string {
  let rest = step < 0 ? ~(step << 1) : step << 1;
  let text = '';
  while (rest >= 0x20) {
    text += String.fromCharCode((0x20 | (rest & 0x1f)) + 63);
    rest >>= 5;
  }
  return text + String.fromCharCode(rest + 63);
}

export function encodeLine(line: readonly (readonly number[])[]): string {
  let text = '';
  let latitude = 0;
  let longitude = 0;
  for (const [lng = NaN, lat = NaN] of line) {
    // Steps are taken between rounded points, so rounding errors don't add up along the line.
    const nextLatitude = Math.round(lat * STEPS_PER_DEGREE);
    const nextLongitude = Math.round(lng * STEPS_PER_DEGREE);
    text += encodeStep(nextLatitude - latitude) + encodeStep(nextLongitude - longitude);
    latitude = nextLatitude;
    longitude = nextLongitude;
  }
  return text;
}

export function decodeLine(text: string): Position[] {
  const line: Position[] = [];
  const sums = [0, 0];
  let axis = 0;
  let step = 0;
  let shift = 0;
  for (let index = 0; index < text.length; index += 1) {
    const part = text.charCodeAt(index) - 63;
    step |= (part & 0x1f) << shift;
    shift += 5;
    if (part >= 0x20) continue;
    // An odd number was negative: 9 gives ~4, which is -5.
    sums[axis] = (sums[axis] ?? 0) + (step & 1 ? ~(step >> 1) : step >> 1);
    // Latitude comes first, so a point is complete only with its longitude.
    if (axis === 1) {
      line.push([(sums[1] ?? 0) / STEPS_PER_DEGREE, (sums[0] ?? 0) / STEPS_PER_DEGREE]);
    }
    axis = 1 - axis;
    step = 0;
    shift = 0;
  }
  return line;
}
