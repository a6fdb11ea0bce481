import {
  Activity,
  ArrowLeft,
  ArrowRight,
  ArrowUp,
  Axe,
  Backpack,
  Motorbike as Bike,
  Binoculars,
  Bomb,
  BookOpen,
  Bot,
  CarFront,
  Check,
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  ChevronsDown,
  ChevronsRight,
  Circle,
  CircleDashed,
  ClipboardList,
  Crosshair,
  createElement,
  Diamond,
  DoorOpen,
  Download,
  Expand,
  Flame,
  Footprints,
  Fuel,
  Gamepad2,
  Hammer,
  HeartHandshake,
  HeartPulse,
  LocateFixed,
  Lock,
  LogOut,
  MapPin,
  Maximize,
  Menu,
  MessageSquare,
  Monitor,
  Navigation2,
  Package,
  Pause,
  Plane,
  Play,
  Plus,
  Radar,
  Radio,
  RefreshCw,
  Rocket,
  RotateCcw,
  Save,
  Send,
  Settings,
  Share2,
  Shield,
  ShieldHalf,
  SkipForward,
  Skull,
  Slice,
  Split,
  Square,
  Sword,
  Target,
  Trophy,
  Truck,
  UnfoldVertical,
  UserRound,
  Users,
  Volume2,
  VolumeX,
  X,
  Zap,
} from "lucide";
import type { VehicleKind } from "../core/tables";
import { html, type Markup } from "./markup";

const strokeWidth = 1.7;

// biome-ignore format: a list of names
const iconSet = {
  Activity, ArrowLeft, ArrowRight, ArrowUp, Axe, Backpack, Bike, Binoculars, Bomb, BookOpen, Bot, CarFront, Check, ChevronDown,
  ChevronLeft, ChevronRight, ChevronsDown, ChevronsRight, Circle, CircleDashed, ClipboardList, Crosshair, Diamond, DoorOpen, Download,
  Expand, Flame, Footprints, Fuel, Gamepad2, Hammer, HeartHandshake, HeartPulse, LocateFixed, Lock, LogOut, MapPin,
  Maximize, Menu, MessageSquare, Monitor, Navigation2, Package, Pause, Plane, Play, Plus, Radar, Radio, RefreshCw, Rocket, RotateCcw, Save, Send, Settings,
  Share2, Shield, ShieldHalf, SkipForward, Skull, Slice, Split, Square, Sword, Target, Trophy, Truck, UnfoldVertical, UserRound,
  Users, Volume2, VolumeX, X, Zap,
};

const drawings = new Map(Object.entries(iconSet).map(([name, drawing]) => [kebabCase(name), drawing]));

function kebabCase(name: string): string {
  return name.replace(/([a-z0-9])([A-Z])/g, "$1-$2").toLowerCase();
}

export function vehicleIcon(kind: VehicleKind): string {
  return kind === "motorcycle" ? "Bike" : "CarFront";
}

/** A placeholder, which `renderIcons` turns into the drawing. */
export function iconMarkup(name: string, className = ""): Markup {
  return html`<i data-icon="${kebabCase(name)}" class="${className}" aria-hidden="true"></i>`;
}

/** Replaces the placeholders that name their icon in `attribute`; the drawing keeps their attributes. */
export function renderIcons(root: ParentNode, attribute = "data-icon"): void {
  for (const placeholder of root.querySelectorAll(`[${attribute}]:not(svg)`)) {
    const name = placeholder.getAttribute(attribute) ?? "";
    const drawing = drawings.get(name);
    if (!drawing) throw new Error(`No icon is called "${name}".`);
    const icon = createElement(drawing, { "stroke-width": strokeWidth, "aria-hidden": "true" });
    for (const { name, value } of placeholder.attributes) icon.setAttribute(name, value);
    icon.classList.add("icon");
    placeholder.replaceWith(icon);
  }
}
