/*
 * Draws a line icon chosen by name from one fixed table. The keys of the table are also the type
 * of the permitted names, so buttons, rows and notices pass a plain string that the compiler
 * checks, and need no import of a drawing. On each render the name is looked up and the drawing
 * gets its size, colour, stroke and fill. The drawings come from their own paths and not from the
 * root of the package, so a bundler needn't take in the whole set. Within this module the import
 * called `Map` hides JavaScript's built-in `Map`.
 */
import ArrowLeft from 'lucide-react-native/icons/arrow-left';
import ArrowRight from 'lucide-react-native/icons/arrow-right';
import ArrowUpRight from 'lucide-react-native/icons/arrow-up-right';
import Attach from 'lucide-react-native/icons/paperclip';
import Award from 'lucide-react-native/icons/award';
import Bell from 'lucide-react-native/icons/bell';
import BellOff from 'lucide-react-native/icons/bell-off';
import BookUser from 'lucide-react-native/icons/book-user';
import Bookmark from 'lucide-react-native/icons/bookmark';
import Cube from 'lucide-react-native/icons/box';
import CalendarDays from 'lucide-react-native/icons/calendar-days';
import Camera from 'lucide-react-native/icons/camera';
import Ban from 'lucide-react-native/icons/ban';
import Check from 'lucide-react-native/icons/check';
import CheckCheck from 'lucide-react-native/icons/check-check';
import ChevronDown from 'lucide-react-native/icons/chevron-down';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import ChevronUp from 'lucide-react-native/icons/chevron-up';
import CircleAlert from 'lucide-react-native/icons/circle-alert';
import CircleUserRound from 'lucide-react-native/icons/circle-user-round';
import Clock from 'lucide-react-native/icons/clock';
import Cloud from 'lucide-react-native/icons/cloud';
import CloudCheck from 'lucide-react-native/icons/cloud-check';
import CloudFog from 'lucide-react-native/icons/cloud-fog';
import CloudLightning from 'lucide-react-native/icons/cloud-lightning';
import CloudOff from 'lucide-react-native/icons/cloud-off';
import CloudRain from 'lucide-react-native/icons/cloud-rain';
import CloudSnow from 'lucide-react-native/icons/cloud-snow';
import CloudSun from 'lucide-react-native/icons/cloud-sun';
import CloudUpload from 'lucide-react-native/icons/cloud-upload';
import Compass from 'lucide-react-native/icons/compass';
import Construction from 'lucide-react-native/icons/construction';
import Copy from 'lucide-react-native/icons/copy';
import Download from 'lucide-react-native/icons/download';
import Ellipsis from 'lucide-react-native/icons/ellipsis';
import ExternalLink from 'lucide-react-native/icons/external-link';
import FileText from 'lucide-react-native/icons/file-text';
import Flag from 'lucide-react-native/icons/flag';
import Globe from 'lucide-react-native/icons/globe';
import Heart from 'lucide-react-native/icons/heart';
import History from 'lucide-react-native/icons/history';
import House from 'lucide-react-native/icons/house';
import Picture from 'lucide-react-native/icons/image';
import Info from 'lucide-react-native/icons/info';
import Layers from 'lucide-react-native/icons/layers';
import Locate from 'lucide-react-native/icons/locate-fixed';
import List from 'lucide-react-native/icons/list';
import Lock from 'lucide-react-native/icons/lock';
import LogOut from 'lucide-react-native/icons/log-out';
import Mail from 'lucide-react-native/icons/mail';
import Map from 'lucide-react-native/icons/map';
import MapPin from 'lucide-react-native/icons/map-pin';
import Maximize from 'lucide-react-native/icons/maximize-2';
import MessageCircle from 'lucide-react-native/icons/message-circle';
import Mic from 'lucide-react-native/icons/mic';
import Minimize from 'lucide-react-native/icons/minimize-2';
import Minus from 'lucide-react-native/icons/minus';
import Motorbike from 'lucide-react-native/icons/motorbike';
import Mountain from 'lucide-react-native/icons/mountain';
import North from 'lucide-react-native/icons/navigation-2';
import Package from 'lucide-react-native/icons/package';
import Pause from 'lucide-react-native/icons/pause';
import Pencil from 'lucide-react-native/icons/pencil';
import Phone from 'lucide-react-native/icons/phone';
import PhoneIncoming from 'lucide-react-native/icons/phone-incoming';
import Play from 'lucide-react-native/icons/play';
import Plus from 'lucide-react-native/icons/plus';
import RefreshCw from 'lucide-react-native/icons/refresh-cw';
import Reply from 'lucide-react-native/icons/reply';
import ScreenRotation from 'lucide-react-native/icons/rotate-ccw';
import Route from 'lucide-react-native/icons/route';
import Satellite from 'lucide-react-native/icons/satellite';
import Search from 'lucide-react-native/icons/search';
import Send from 'lucide-react-native/icons/send-horizontal';
import Settings from 'lucide-react-native/icons/settings';
import Share from 'lucide-react-native/icons/share-2';
import Shield from 'lucide-react-native/icons/shield';
import ShieldAlert from 'lucide-react-native/icons/shield-alert';
import Square from 'lucide-react-native/icons/square';
import Sliders from 'lucide-react-native/icons/sliders-horizontal';
import Sun from 'lucide-react-native/icons/sun';
import Tag from 'lucide-react-native/icons/tag';
import Target from 'lucide-react-native/icons/target';
import Ticket from 'lucide-react-native/icons/ticket';
import Trash from 'lucide-react-native/icons/trash-2';
import Trophy from 'lucide-react-native/icons/trophy';
import UserPlus from 'lucide-react-native/icons/user-plus';
import Users from 'lucide-react-native/icons/users';
import Wrench from 'lucide-react-native/icons/wrench';
import X from 'lucide-react-native/icons/x';
import Zap from 'lucide-react-native/icons/zap';
import type { ComponentType } from 'react';

import { COLORS } from '@/lib/config/palette';

/**
 * The app's one icon set, all of one stroke weight. A new icon is one import and one entry; only
 * what stands here gets into the app.
 */
const ICONS = {
  addRider: UserPlus,
  back: ArrowLeft,
  forward: ArrowRight,
  outward: ArrowUpRight,
  attach: Attach,
  award: Award,
  bell: Bell,
  muted: BellOff,
  block: Ban,
  bookmark: Bookmark,
  calendar: CalendarDays,
  camera: Camera,
  compass: Compass,
  check: Check,
  read: CheckCheck,
  expand: ChevronDown,
  collapse: ChevronUp,
  chevron: ChevronRight,
  alert: CircleAlert,
  rider: CircleUserRound,
  clock: Clock,
  cloud: Cloud,
  uploaded: CloudCheck,
  uploading: CloudUpload,
  offline: CloudOff,
  construction: Construction,
  copy: Copy,
  download: Download,
  contacts: BookUser,
  cube: Cube,
  enlarge: Maximize,
  shrink: Minimize,
  external: ExternalLink,
  document: FileText,
  flag: Flag,
  fog: CloudFog,
  globe: Globe,
  heart: Heart,
  history: History,
  home: House,
  info: Info,
  layers: Layers,
  locate: Locate,
  list: List,
  lock: Lock,
  signOut: LogOut,
  mail: Mail,
  map: Map,
  place: MapPin,
  messages: MessageCircle,
  microphone: Mic,
  minus: Minus,
  more: Ellipsis,
  motorcycle: Motorbike,
  mountain: Mountain,
  north: North,
  goods: Package,
  pause: Pause,
  edit: Pencil,
  phone: Phone,
  picture: Picture,
  incomingCall: PhoneIncoming,
  play: Play,
  plus: Plus,
  rain: CloudRain,
  refresh: RefreshCw,
  reply: Reply,
  route: Route,
  rotate: ScreenRotation,
  satellite: Satellite,
  search: Search,
  send: Send,
  settings: Settings,
  share: Share,
  shield: Shield,
  emergency: ShieldAlert,
  stop: Square,
  filters: Sliders,
  snow: CloudSnow,
  storm: CloudLightning,
  sun: Sun,
  sunCloud: CloudSun,
  tag: Tag,
  target: Target,
  ticket: Ticket,
  delete: Trash,
  trophy: Trophy,
  riders: Users,
  wrench: Wrench,
  close: X,
  zap: Zap,
};

/**
 * Follows the table by itself: a new key is permitted at once, and after a key is renamed or
 * removed, code that still writes the old name no longer compiles. This works because `ICONS` has
 * no type annotation. Declared as `Record<string, ...>` it would lose its exact keys, and a
 * misspelt name would get through.
 */
export type IconName = keyof typeof ICONS;

/**
 * Only the name is required. The defaults of the others stand in `Icon`, and they also apply when
 * a caller passes `undefined`.
 */
interface IconProps {
  /**
   * There is no fallback drawing, so a name that comes from data has to be narrowed to `IconName`
   * before it gets here.
   */
  name: IconName;
  /**
   * Width and height alike, in points. Left out it is 24; beside text the controls pass less, such
   * as 16 for the cross of a chip and 20 for the arrow of a row.
   */
  size?: number;
  /**
   * Colours the lines, and the inside as well when `filled` is set. `IconButton` hands on its own
   * optional colour without a check: if it has none, the icon gets `COLORS.text`.
   */
  color?: string;
  /** For something that is switched on, like a bookmark. */
  filled?: boolean;
}

/**
 * The props that `Icon` sets on a drawing, all four of them required. An entry of the table whose
 * component can't take them is reported where the lookup is assigned to this type, not at the
 * entry itself.
 */
type Drawing = ComponentType<{ size: number; color: string; strokeWidth: number; fill: string }>;

/** Never speaks for itself: the control around it carries the label. */
export function Icon({ name, size = 24, color = COLORS.text, filled = false }: IconProps) {
  // The capital letter is needed: JSX reads a lower-case tag as the name of a built-in element, so
  // the component has to stand in a capitalised variable. The constant and the type may share a
  // name, since values and types are kept apart. The lookup gives the same component for the same
  // name, so React updates the icon in place when only its size or colour changes; with another
  // name it takes the old drawing away and mounts the new one.
  const Drawing: Drawing = ICONS[name];
  // Lucide draws on a grid of 24 by 24, and the stroke is measured on that grid, so it scales with
  // the icon: 2 points at size 24, but 2 * 16 / 24 = 1.33 at size 16. Without `filled` the fill is
  // `none` and the ground shows through. With it the inside has the colour of the lines, so
  // details drawn inside a shape disappear; it suits plain closed shapes like the bookmark or the
  // heart.
  return <Drawing size={size} color={color} strokeWidth={2} fill={filled ? color : 'none'} />;
}
