/** A picture of the weather, by its name in the app's icon set. */
export type WeatherIcon = 'sun' | 'sunCloud' | 'cloud' | 'fog' | 'rain' | 'snow' | 'storm';

interface Sky {
  codes: readonly number[];
  label: string;
  icon: WeatherIcon;
  color: string;
}

/** By the international weather codes. */
const SKIES: readonly Sky[] = [
  { codes: [0], label: '☀️ Ясно', icon: 'sun', color: '#F5C451' },
  { codes: [1, 2], label: '🌤 Переменная облачность', icon: 'sunCloud', color: '#F5C451' },
  { codes: [3], label: '☁️ Пасмурно', icon: 'cloud', color: '#A6B5CB' },
  { codes: [45, 48], label: '🌫 Туман', icon: 'fog', color: '#A6B5CB' },
  { codes: [51, 53, 55, 56, 57], label: '🌧 Морось', icon: 'rain', color: '#6DA7FF' },
  {
    codes: [61, 63, 65, 66, 67, 80, 81, 82],
    label: '🌧 Дождь',
    icon: 'rain',
    color: '#6DA7FF',
  },
  { codes: [71, 73, 75, 77, 85, 86], label: '🌨 Снег', icon: 'snow', color: '#99D7F5' },
  { codes: [95, 96, 99], label: '⛈ Гроза', icon: 'storm', color: '#B49AFF' },
];

const skyOf = (code: number | null) => SKIES.find(({ codes }) => codes.includes(code ?? NaN));

export function weatherLabel(code: number | null): string {
  return skyOf(code)?.label ?? 'Условия уточняются';
}

/** None for codes that nobody knows. */
export function weatherAppearance(code: number | null): Pick<Sky, 'icon' | 'color'> | undefined {
  return skyOf(code);
}
