import { testPictures } from "./street-pictures";

testPictures("phone held sideways", [3, "close"]);
