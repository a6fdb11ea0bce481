import { type HomeRole, homeRoleLabels } from "../../core/progress/home-contacts";
import { html, type Markup } from "../markup";

/** A label has a slash of its own, as stands between two: the names in bold show where each begins. */
export function homeRolesLine(roles: readonly HomeRole[]): Markup {
  const people = roles.map((role, index) => {
    const [name, ...post] = homeRoleLabels[role].split(" / ");
    return html`${index > 0 && " / "}<b>${name}</b>${post.map((part) => ` / ${part}`)}`;
  });
  return html`<p class="home-roles">${people}</p>`;
}
