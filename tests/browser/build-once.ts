// The runner calls this before the first browser test; all of them share the build.
export { buildForTests as setup } from "../../tools/browser/kit";
