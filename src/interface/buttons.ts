import type { ActionName } from "../core/commands/actions";
import { iconMarkup } from "./icons";
import { html, type Markup, type MarkupValue } from "./markup";

/** What a control can ask for: a command of the game, or what the interface opens itself. */
type ControlAction = ActionName | "phone-map" | "phone-objective" | "phone-app";

interface ButtonOptions {
  icon?: string;
  value?: string | number;
  className?: string;
  label?: string; // for assistive technology, and the tooltip unless there is a title
  title?: string;
  pressed?: boolean;
  disabled?: boolean;
}

export function actionButton(action: ControlAction, content: MarkupValue, options: ButtonOptions = {}): Markup {
  const { icon, value, className, label, title = label, pressed, disabled } = options;
  const attributes = [
    value !== undefined && html` data-value="${value}"`,
    className && html` class="${className}"`,
    label && html` aria-label="${label}"`,
    title && html` title="${title}"`,
    pressed !== undefined && html` aria-pressed="${String(pressed)}"`,
    disabled && html` disabled`,
  ];
  return html`<button type="button" data-action="${action}"${attributes}>${icon && iconMarkup(icon)}${content}</button>`;
}

export function primaryButton(action: ControlAction, content: MarkupValue, options?: ButtonOptions): Markup {
  return actionButton(action, content, { ...options, className: "primary-button" });
}

export function textButton(action: ControlAction, content: MarkupValue, options?: ButtonOptions): Markup {
  return actionButton(action, content, { ...options, className: "text-button" });
}

export function iconButton(action: ControlAction, icon: string, label: string, className = ""): Markup {
  return actionButton(action, "", { icon, label, className: `icon-button ${className}`.trim() });
}
