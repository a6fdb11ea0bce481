import { iconMarkup } from "./icons";
import { html, type Markup, type MarkupValue } from "./markup";

/** A line that opens its content as a small reader over the panel. */
export function disclosure(icon: string, title: string, content: MarkupValue, count?: string, className = ""): Markup {
  return html`
    <details class="field-notes ${className}">
      <summary aria-label="${title}"${count && html` aria-description="${count}"`}>${iconMarkup(icon)}<span>${title}</span>${count && html`<b>${count}</b>`}${iconMarkup("ChevronDown")}</summary>
      ${content}
    </details>`;
}
