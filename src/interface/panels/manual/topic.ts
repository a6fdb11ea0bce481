import { disclosure } from "../../disclosure";
import { html, type Markup } from "../../markup";

/** A help topic: its text in short paragraphs, since a page never splits one. */
export interface ManualTopic {
  icon: string;
  name: string;
  text: readonly string[];
}

export function topicMarkup({ icon, name, text }: ManualTopic): Markup {
  return disclosure(
    icon,
    name,
    text.map((paragraph) => html`<p>${paragraph}</p>`),
  );
}
