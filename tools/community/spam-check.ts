import { randomUUID } from "node:crypto";
import { Router, urlencoded } from "express";

/** Where the stand-in for the spam check lives on the try-out's own origin. */
export const spamCheckPaths = {
  script: "/spam-check/script.js",
  token: "/spam-check/token",
  verify: "/spam-check/verify",
} as const;

// The page's side of it, with the real service's interface. Like that, it passes most visitors by itself.
const script = /* js */ `
window.turnstile = {
  render(holder, { action, callback }) {
    const widget = document.createElement("div");
    widget.style.cssText = "width:150px;height:140px;padding:8px;font:700 13px/1.4 sans-serif";
    widget.pass = () => {
      widget.textContent = "STAND-IN FOR THE SPAM CHECK";
      setTimeout(async () => {
        const reply = await fetch("${spamCheckPaths.token}?action=" + encodeURIComponent(action), { method: "POST" });
        callback(await reply.text());
        widget.textContent = "STAND-IN PASSED";
      }, 700);
    };
    holder.replaceChildren(widget);
    widget.pass();
    return widget;
  },
  remove: (widget) => widget.remove(),
  reset: (widget) => widget.pass(),
};`;

/** Plays the spam check's service for the try-out and the tests: a token is good once, for one action. */
export function spamCheckStandIn(secret: string, hostname = "127.0.0.1"): Router {
  const actions = new Map<string, string>();
  const router = Router();
  router.get(spamCheckPaths.script, (_request, response) => {
    response.type("js").send(script);
  });
  router.post(spamCheckPaths.token, (request, response) => {
    const token = randomUUID();
    actions.set(token, String(request.query.action));
    response.type("text").send(token);
  });
  router.post(spamCheckPaths.verify, urlencoded({ extended: false }), (request, response) => {
    const token = String(request.body.response);
    const action = actions.get(token);
    actions.delete(token);
    const error =
      request.body.secret !== secret ? "invalid-input-secret" : action === undefined && "invalid-input-response";
    response.json(error ? { success: false, "error-codes": [error] } : { success: true, hostname, action });
  });
  return router;
}
