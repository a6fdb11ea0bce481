import { type LessonText, lessonsOf } from "../../core/practice/practice-lessons";
import { iconButton } from "../buttons";
import { html } from "../markup";
import type { GameUi } from "../ui";
import { setMarkup } from "../writers";

/** The coach's card for a lesson, with its controls outlined; null ends the course. */
export function showLesson(this: GameUi, lesson: number | null, counterplay = false): void {
  const { body } = document;
  const card = this.el("rovan-coach");
  for (const control of this.root.querySelectorAll(".practice-target")) control.classList.remove("practice-target");
  card.hidden = lesson === null;
  if (lesson === null) {
    delete body.dataset.practice;
    return;
  }
  body.dataset.practice = "true";
  const lessons = lessonsOf(this.settings.controlMode === "simple", counterplay);
  const { id, title, text, desk = text, target }: LessonText = lessons[lesson];
  const hasSticks = this.el("move-stick").offsetParent !== null;
  const buttons =
    id === "complete"
      ? iconButton("practice-exit", "Check", "Finish practice")
      : html`${iconButton("practice-next", "SkipForward", "Skip lesson")}${iconButton("practice-exit", "X", "Exit practice")}`;
  setMarkup(
    card,
    html`
      <div>
        <strong>ROVAN / ${lesson + 1} OF ${lessons.length} / ${title.toUpperCase()}</strong>
        <p>${hasSticks ? text : desk}</p>
      </div>
      <div class="coach-actions">${buttons}</div>`,
  );
  if (target) for (const control of this.root.querySelectorAll(target)) control.classList.add("practice-target");
}
